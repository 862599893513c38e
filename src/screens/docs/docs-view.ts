/**
 * What the documentation shows: the list, or a document with the ones from which links led to it. It is
 * kept for the next load of the page.
 */
import { subscribeAppState } from "../../platform/app-state.ts";
import type { RouteParams } from "../../platform/navigation.ts";
import { pageMemory } from "../../platform/page-memory.ts";
import { createStore, useStore } from "../../platform/store.ts";
import { docById, docCategories } from "./documents.ts";

/** A document, and where in it to begin: at the top, at a block, or at a heading. */
export interface Target {
  id: string;
  blockIndex?: number;
  anchor?: string;
}

export interface Place {
  /** Tells apart two visits to the same document. */
  key: number;
  target: Target;
  /** Where the reader had come when he left, in CSS pixels; null on a first visit. */
  scrollY: number | null;
  /** Another screen has asked for the document. */
  requested: boolean;
}

interface DocsView {
  query: string;
  category: string;
  /** The last one is shown; back leads through the others. Empty while the list is shown. */
  places: readonly Place[];
}

const MEMORY = "docs";

const view = createStore<DocsView>(readLast());
let lastKey = view.get().places.length;
/** How far the document that is shown is scrolled. No render depends on it. */
let scrolled: { key: number; y: number } | null = null;
/** The request that was answered last: the tab keeps it. */
let answered = "";

// A hidden page may be discarded without a further word.
subscribeAppState((state) => {
  if (state !== "background") return;
  const { category, places } = view.get();
  pageMemory.set(MEMORY, { category, places: withScroll(places) });
});

export function useDocsView(): DocsView {
  return useStore(view);
}

export function searchFor(query: string): void {
  view.set({ ...view.get(), query });
}

export function chooseCategory(category: string): void {
  view.set({ ...view.get(), category });
}

/** From the list or from what was found: back leads there again. */
export function openDocument(target: Target): void {
  view.set({ ...view.get(), places: [newPlace(target)] });
}

export function followLink(target: Target): void {
  if (!docById(target.id)) return;
  const current = view.get();
  view.set({ ...current, places: [...withScroll(current.places), newPlace(target)] });
}

export function goBack(): void {
  const current = view.get();
  const last = current.places.at(-1);
  const places = current.places.slice(0, -1);
  if (places.length > 0 || !last?.requested) {
    view.set({ ...current, places });
    return;
  }
  const category = docById(last.target.id)?.kategori ?? current.category;
  view.set({ query: "", category, places });
}

/** Another screen names a document; `buka` makes each of its requests a new one. */
export function answerRequest({ halaman: id, buka = "" }: RouteParams): void {
  const request = `${id}:${buka}`;
  if (id === undefined || request === answered) return;
  answered = request;
  const places = docById(id) ? [{ ...newPlace({ id }), requested: true }] : [];
  view.set({ ...view.get(), places });
}

export function reportScroll(key: number, y: number): void {
  scrolled = { key, y };
}

function newPlace(target: Target): Place {
  return { key: ++lastKey, target, scrollY: null, requested: false };
}

function withScroll(places: readonly Place[]): readonly Place[] {
  return places.map((place) =>
    place.key === scrolled?.key ? { ...place, scrollY: scrolled.y } : place,
  );
}

function readLast(): DocsView {
  const start: DocsView = { query: "", category: docCategories[0] ?? "", places: [] };
  const last = pageMemory.get(MEMORY);
  if (typeof last !== "object" || last === null) return start;
  const { category, places }: { category?: unknown; places?: unknown } = last;
  if (!Array.isArray(places) || !places.every(isPlace)) return start;
  return {
    ...start,
    category: docCategories.find((one) => one === category) ?? start.category,
    places: places.map((place, i) => ({ ...place, key: i + 1 })),
  };
}

/** The document may have gone since, with an update of the app. */
function isPlace(value: unknown): value is Place {
  if (typeof value !== "object" || value === null) return false;
  const { target, scrollY }: { target?: unknown; scrollY?: unknown } = value;
  if (typeof target !== "object" || target === null || !("id" in target)) return false;
  const isKnown = typeof target.id === "string" && docById(target.id) !== undefined;
  return isKnown && (scrollY === null || typeof scrollY === "number");
}
