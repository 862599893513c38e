import { activeEngine, engineVersion } from "../../host/engine-facade.ts";
import { Section } from "../../ui/controls/Section.tsx";
import { Card, Row } from "./controls.tsx";

export function EngineSection() {
  return (
    <Section title="Engine Kawung">
      <Card>
        <Row
          label="Aktif"
          value={activeEngine() === "impor" ? "Paket hasil impor" : "Bawaan aplikasi"}
        />
        <Row label="Versi" value={engineVersion()} />
      </Card>
    </Section>
  );
}
