/** Answers for `node:perf_hooks` inside the app. */

export const performance: { now(): number } = globalThis.performance ?? { now: () => Date.now() };

export default { performance };
