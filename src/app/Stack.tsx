/** The tabs, and over them the screen that was pushed last, which the back button takes away. */
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useBackLayer } from "../platform/back.ts";
import { rememberFocus } from "../platform/focus-place.ts";
import { goBack, hasTabBehind, resetNavigation, useNavigation } from "../platform/navigation.ts";
import { useIdeTheme } from "../ui/theme/theme.ts";
import { Screen, Tabs } from "./router.tsx";

export function Stack() {
  const { colors } = useIdeTheme();
  const navigation = useNavigation();
  const { pushed } = navigation;
  /** Stays until the screen has slid out. */
  const [shown, setShown] = useState(pushed);
  if (pushed && pushed !== shown) setShown(pushed);

  const returnFocus = useRef(() => {});
  useLayoutEffect(() => {
    if (pushed) returnFocus.current = rememberFocus();
    else returnFocus.current();
  }, [pushed]);

  useEffect(() => resetNavigation, []);
  useBackLayer(hasTabBehind(navigation), goBack, "lowest");
  useBackLayer(pushed !== null, goBack);

  return (
    <>
      {/* What lies over the tabs lies over all that they lay over each other. */}
      <div inert={pushed !== null} style={{ isolation: "isolate" }}>
        <Tabs />
      </div>
      {shown ? (
        <div
          className={pushed ? "pushed" : "pushed pushed-leaving"}
          style={{ backgroundColor: colors.canvas }}
          onAnimationEnd={(event) => {
            if (!pushed && event.target === event.currentTarget) setShown(null);
          }}
        >
          <Screen path={shown} />
        </div>
      ) : null}
    </>
  );
}
