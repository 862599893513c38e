/*
 * Plays random edits, undos and redos on a model file, and checks that a record kept up by small
 * changes always equals that file. Each round passes what was last told to changeOfSteps, applies
 * the resulting change to the parsed record and keeps the new told value for the next round. From
 * time to time the record is written whole and read back, which starts a new chain of changes.
 */
import { expect, it } from "vitest";
import {
  applyStepChange,
  changeOfSteps,
  type FileSteps,
  parseSteps,
  serializeSteps,
} from "../../../src/workspace/model/step-record.ts";
import { pengacak } from "../../bantuan/acak.ts";

it.each([1, 2, 3, 4, 5])(
  "a file's changes lead to its steps, whatever its user does (%i)",
  (seed) => {
    const random = pengacak(seed);
    const pick = (count: number) => Math.floor(random() * count);
    const file = { path: "a", text: "", undo: [] as string[], redo: [] as string[] };
    const type = () => {
      const at = pick(file.text.length + 1);
      // Puts in one to three letters and drops up to two behind them, so that text is replaced as
      // well as added.
      file.text = file.text.slice(0, at) + "abc".slice(pick(3)) + file.text.slice(at + pick(3));
    };
    const step = (from: string[], to: string[]) => {
      const target = from.pop();
      if (target === undefined) return;
      to.push(file.text);
      file.text = target;
    };
    const actions = [
      type,
      () => {
        // The old text is remembered before typing, and a new edit ends what could be redone. The
        // bare type action above changes the text without a new undo entry.
        file.undo.push(file.text);
        file.redo.length = 0;
        type();
      },
      () => step(file.undo, file.redo),
      () => step(file.redo, file.undo),
      () => file.undo.splice(0, pick(3)),
    ];
    let record = parseSteps(serializeSteps("p", []).whole);
    let told: FileSteps | undefined;
    for (let i = 0; i < 300; i++) {
      if (i % 50 === 49) {
        const { whole, told: files } = serializeSteps("p", [file]);
        record = parseSteps(whole);
        [told] = files;
      }
      // One to four actions happen between two changes, so a change may have to cover several of
      // them.
      for (let count = pick(4); count >= 0; count--) actions[pick(actions.length)]?.();
      const next = changeOfSteps(told, file);
      told = next?.told;
      // The change goes through JSON first, because it has to work after being stored as text.
      expect(record && applyStepChange(record, JSON.parse(JSON.stringify(next?.change)))).toBe(
        true,
      );
      expect(record?.files.get("a")).toEqual(file);
    }
  },
);
