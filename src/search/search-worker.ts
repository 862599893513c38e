/** Runs in a thread of its own, which can be ended while a pattern of the user keeps it busy. */

import { reasonOf } from "../platform/failure.ts";
import { matchingLines } from "./matching-lines.ts";
import { planReplaceAll } from "./replace-plan.ts";
import { replaceOne } from "./replacement.ts";
import { searchInFiles } from "./search-files.ts";

const WORK = { searchInFiles, planReplaceAll, replaceOne, matchingLines };

export type SearchWork = typeof WORK;

export interface WorkRequest<Name extends keyof SearchWork> {
  name: Name;
  parameters: Parameters<SearchWork[Name]>;
}

export type WorkAnswer = { result: unknown } | { error: string };

self.onmessage = ({ data }: MessageEvent<WorkRequest<keyof SearchWork>>) => {
  self.postMessage(answer(data));
};

function answer<Name extends keyof SearchWork>({
  name,
  parameters,
}: WorkRequest<Name>): WorkAnswer {
  try {
    return { result: Reflect.apply(WORK[name], null, parameters) };
  } catch (error) {
    return { error: reasonOf(error) };
  }
}
