/**
 * The theme in force: from the user's preference, and under "sistem" from the device. Screens build
 * their styles from the palette through one factory per module, which runs once per palette.
 */
import { type CSSProperties, useMemo } from "react";
import { useColorScheme } from "../../platform/color-scheme.ts";
import { SETTINGS, useSetting } from "../settings.ts";
import { IDE_DARK, IDE_LIGHT, type IdeColors, type ThemeName } from "./palettes.ts";

export { IDE_DARK, IDE_LIGHT } from "./palettes.ts";

export interface IdeTheme {
  name: ThemeName;
  colors: IdeColors;
}

/** Depends on nothing but the palette; what depends on state is added on top when rendering. */
export type StyleFactory<Name extends string> = (colors: IdeColors) => Record<Name, CSSProperties>;

/** The edge of a touch target, in CSS pixels. In bars it is a little less; see `useBarTouch`. */
export const TOUCH = 48;
const BAR_TOUCH = 44;

/** How round corners are, in CSS pixels: marks in a text, controls and rows, cards and layers, ends. */
export const RADIUS = { mark: 5, control: 9, card: 14, round: 24 } as const;

/** Built styles by factory and palette; an entry goes with its factory. */
const built = new WeakMap<object, Map<IdeColors, unknown>>();

/** Gives a module's factory its types. */
export function styleFactory<Name extends string>(factory: StyleFactory<Name>): StyleFactory<Name> {
  return factory;
}

/** The edge of a touch target in a bar, whose room the text needs. Users may ask for large ones. */
export function useBarTouch(): number {
  return useSetting(SETTINGS.largeTargets) ? TOUCH : BAR_TOUCH;
}

export function useIdeTheme(): IdeTheme {
  const name = useThemeName();
  return useMemo(() => ({ name, colors: paletteOf(name) }), [name]);
}

export function useIdeStyles<Name extends string>(
  factory: StyleFactory<Name>,
): IdeTheme & { styles: Record<Name, CSSProperties> } {
  const name = useThemeName();
  const colors = paletteOf(name);
  const styles = stylesFor(factory, colors);
  return useMemo(() => ({ name, colors, styles }), [name, colors, styles]);
}

function useThemeName(): ThemeName {
  const preference = useSetting(SETTINGS.theme);
  const scheme = useColorScheme();
  if (preference !== "sistem") return preference;
  return scheme === "light" ? "terang" : "gelap";
}

function paletteOf(name: ThemeName): IdeColors {
  return name === "terang" ? IDE_LIGHT : IDE_DARK;
}

function stylesFor<Name extends string>(
  factory: StyleFactory<Name>,
  colors: IdeColors,
): Record<Name, CSSProperties> {
  let sets = built.get(factory);
  if (!sets) built.set(factory, (sets = new Map()));
  let set = sets.get(colors);
  if (!set) {
    set = factory(colors);
    sets.set(colors, set);
  }
  // The map is found by the factory, so what it holds is what this factory returned.
  return set as Record<Name, CSSProperties>;
}
