import { runPhase14Tests } from "../../engines/suites/backup.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase14View({ openView }: ViewProps) {
  return <Phase14Tester isOpen onClose={() => openView("backup-data")} />;
}

interface Phase14TesterProps {
  isOpen: boolean;
  onClose(): void;
}

export const Phase14Tester = ({ isOpen, onClose }: Phase14TesterProps) => isOpen && <OpenTester onClose={onClose} />;

/** Runs by itself as soon as it opens. */
function OpenTester({ onClose }: { onClose(): void }) {
  const suite = useSuite(runPhase14Tests, { startsItself: true });
  const { report } = suite;
  const rate = countPassed((report?.results ?? []).map(({ passed }) => passed)).rate;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 14 Verification Suite"
      badges={<StateBadge tone="blue">Backup & Disaster Recovery</StateBadge>}
      line="30 Automated Test Cases • Checksum Hashing • Zero Side-Effects • Atomic Rollback"
      run={{ label: "Re-Run All Tests", running: "Running Tests..." }}
      counts={{ total: "Total Cases", passed: "Passed", failed: "Failed", more: [["Pass Rate", `${rate}%`]] }}
      categories={{ label: "Category", all: "ALL" }}
      lines={linesOf(report?.results, ({ category, message }) => ({ category, message }))}
      footer="Cryptographic Integrity & Historical Safety Certified"
      onClose={onClose}
    />
  );
}
