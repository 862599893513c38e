import { Button } from "../ui/controls/Button.tsx";
import { SafeArea } from "../ui/layout/SafeArea.tsx";
import { useIdeTheme } from "../ui/theme/theme.ts";

/** Stands in for a screen whose program did not arrive from the device host. */
export function ScreenMissing({ onRetry }: { onRetry: () => void }) {
  const { colors } = useIdeTheme();
  return (
    <SafeArea style={{ alignItems: "center", justifyContent: "center", gap: 16 }}>
      <p role="alert" style={{ color: colors.coral }}>
        Layar ini gagal dimuat.
      </p>
      <Button once keepFocus kind="primary" onPress={onRetry} style={{ flex: "none" }}>
        Coba lagi
      </Button>
    </SafeArea>
  );
}
