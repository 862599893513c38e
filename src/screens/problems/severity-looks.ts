/*
 * Gives each problem severity the Indonesian label, icon and colour name it is shown with, and the
 * order in which severities are listed.
 */
import type { IconName } from "../../ui/controls/Icon.tsx";
import type { Severity } from "../../workspace/model/problems.ts";

interface SeverityLook {
  label: string;
  icon: IconName;
  color: "coral" | "amber" | "blue" | "muted";
}

/** The worst first. */
export const SEVERITIES: readonly Severity[] = [1, 2, 3, 4];

/**
 * Record makes a severity without a look a compile error.
 */
export const SEVERITY_LOOKS: Record<Severity, SeverityLook> = {
  1: { label: "galat", icon: "error-outline", color: "coral" },
  2: { label: "peringatan", icon: "warning", color: "amber" },
  3: { label: "info", icon: "info-outline", color: "blue" },
  4: { label: "petunjuk", icon: "lightbulb-outline", color: "muted" },
};
