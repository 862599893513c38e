// @test alone longest
import { afterAll, beforeAll, it } from "vitest";
import { buildHost } from "../../device/host.ts";
import { ImpatientUser } from "./impatient-user.ts";

/** The environment can name others, to look further: FIRST=100 SEEDS=500. */
const FIRST = Number(process.env.FIRST ?? 1);
const SEEDS = Number(process.env.SEEDS ?? 8);
const STEPS = 80;

let built: Awaited<ReturnType<typeof buildHost>>;

beforeAll(async () => {
  // Built once, because all users run the same programs.
  built = await buildHost();
});
afterAll(() => built.remove());

// The seeds are numbered on from FIRST: 100 and 3 would give 100, 101 and 102.
it.each(Array.from({ length: SEEDS }, (_, i) => i + FIRST))(
  "an impatient user with a terminal beside the app loses no text (%i)",
  async (seed) => {
    const user = new ImpatientUser(built.programs, seed);
    try {
      await user.live(STEPS);
    } catch (error) {
      // The log tells which actions led to the failure, and it is printed only then.
      console.error(user.log.join("\n"));
      throw error;
    } finally {
      // Runs after a failure too, so that no host is left behind.
      await user.stop();
    }
  },
  300_000,
);
