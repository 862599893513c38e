/**
 * The hidden folders in which an export to the device keeps its copy until every file is in its place. One stays
 * there when the export could not end, and is no part of any project.
 */

const NAME = /^\.kwg-ekspor-[\da-z]+$/;

export function newHiddenName(): string {
  const random = Math.floor(Math.random() * 1_000_000).toString(36);
  return `.kwg-ekspor-${Date.now().toString(36)}${random}`;
}

export function isHiddenCopy(name: string): boolean {
  return NAME.test(name);
}
