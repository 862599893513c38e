/**
 * Works on the items in their order, a few at a time. After a failure no further item is begun, and
 * the first failure is thrown once all that had begun have ended.
 */
export async function eachInParallel<Item>(
  items: readonly Item[],
  limit: number,
  work: (item: Item) => Promise<void>,
): Promise<void> {
  const rest = items.values();
  const failures: unknown[] = [];
  const takeItems = async () => {
    for (const item of rest) {
      try {
        await work(item);
      } catch (error) {
        failures.push(error);
      }
      if (failures.length > 0) return;
    }
  };
  await Promise.all(Array.from({ length: limit }, takeItems));
  if (failures.length > 0) throw failures[0];
}
