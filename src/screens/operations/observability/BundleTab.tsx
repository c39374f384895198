/*
 * Shows a diagnostic bundle, with buttons to make a new one, copy it or download it. The parent
 * owns the bundle: Regenerate asks it for another through onGenerate, and the preview follows when
 * the prop changes. Download also works before a bundle exists.
 */
import { Button } from "@mantine/core";
import { Download, RefreshCw } from "lucide-react";
import {
  type DiagnosticBundle,
  defaultTelemetryOperator,
  ObservabilityEngine,
} from "../../../engines/operations/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { time12 } from "../../../shared/days.ts";
import { CopyButton } from "../../../ui/kit/fields/CopyButton.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { Json, Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { downloadJson } from "../../../ui/page/download.ts";

export function BundleTab({ bundle, onGenerate }: { bundle: DiagnosticBundle | undefined; onGenerate(): void }) {
  const download = () => {
    // Prefers the bundle on screen, so that the file matches the preview. Without one it generates
    // a bundle for this file alone; the parent is not told, so the tab still shows the empty text
    // afterwards.
    const file = bundle ?? ObservabilityEngine.generateDiagnosticBundle(60, null, defaultTelemetryOperator);
    // The current time in milliseconds sets the names of successive downloads apart. It is the
    // time of the download, which can be later than the generatedAt shown above the preview.
    downloadJson(`tolvenu-observability-diagnostics-${nowMs()}.json`, file);
  };
  return (
    <Sheet>
      <PageTitle
        section
        title="Operational Diagnostic Forensic Bundle"
        line="Self-contained, fully scrubbed diagnostic snapshot for post-mortem forensics and operational audit."
      >
        <Button variant="default" leftSection={<RefreshCw size={18} aria-hidden />} onClick={onGenerate}>
          Regenerate
        </Button>
        <Button leftSection={<Download size={18} aria-hidden />} onClick={download}>
          Download JSON
        </Button>
      </PageTitle>
      {bundle ? (
        <>
          <Details
            items={[
              ["Bundle ID", bundle.bundleId],
              ["Generated At", time12(bundle.generatedAt)],
              ["Logs Sampled", `${bundle.totalLogs} events`],
              ["Traces Included", `${bundle.totalTraces} traces`],
            ]}
          />
          <PageTitle section title="Diagnostic Payload Preview (Redacted)">
            <CopyButton label="Copy Full JSON" copiedLabel="Copied" text={JSON.stringify(bundle, null, 2)} />
          </PageTitle>
          <Json value={bundle} />
        </>
      ) : (
        <EmptyText>Click "Diagnostic Bundle" above to capture a forensic diagnostic package.</EmptyText>
      )}
    </Sheet>
  );
}
