/*
 * Shows the master prompt of one phase in a dialog, to be read, copied or saved as a Markdown
 * file. The texts table decides which phases can be chosen, and the chosen phase gives the text
 * and the name used in the title, the file name and the instructions. The parent only opens and
 * closes the dialog; the choice of phase is kept here.
 */
import { Button } from "@mantine/core";
import { Download } from "lucide-react";
import { useState } from "react";
import { CopyButton } from "../../ui/kit/fields/CopyButton.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { downloadText } from "../../ui/page/download.ts";
import styles from "./Developer.module.css";
import { markdownType } from "./FullDocument.tsx";
import { phases, type SpecPhase } from "./phases.ts";
import { masterPromptTexts } from "./texts/masterPrompts.ts";

type Written = keyof typeof masterPromptTexts;
/**
 * `Object.keys` is typed as plain strings, so the cast brings the known keys back. The chips
 * appear in the order in which the texts table lists its phases.
 */
const written = Object.keys(masterPromptTexts) as readonly Written[];

interface ModalProps {
  isOpen: boolean;
  onClose(): void;
  currentPhase?: SpecPhase;
}

/** Keeps its own choice of a phase from one opening to the next. */
export function MasterPromptModal({ isOpen, onClose, currentPhase = "phase4a" }: ModalProps) {
  // `currentPhase` is read only at the first mounting. The parent keeps this component mounted
  // while the dialog is closed, which is why the choice outlasts a closing.
  const [phase, setPhase] = useState<SpecPhase>(currentPhase);
  // A phase that has no prompt of its own gets the text of phase0, so `text` is always there for
  // the copy and download buttons.
  const text = masterPromptTexts[phase in masterPromptTexts ? (phase as Written) : "phase0"];
  // For "phase4a" this is "PHASE4A", and the file is saved as TOLVENU_OS_PHASE4A_MASTER_PROMPT.md.
  const name = phase.toUpperCase();
  return (
    <Dialog
      opened={isOpen}
      onClose={onClose}
      width={800}
      title={`Tolvenu OS ${name} Master Prompt`}
      subtitle="Copy or export single prompt for Google AI Studio / Gemini"
      footer={
        <>
          <Button
            variant="default"
            leftSection={<Download size={18} aria-hidden />}
            onClick={() => downloadText(`TOLVENU_OS_${name}_MASTER_PROMPT.md`, text, markdownType)}
          >
            Download .md
          </Button>
          <Button variant="default" onClick={onClose}>
            Close
          </Button>
          <CopyButton
            variant="filled"
            text={text}
            label="Copy Master Prompt"
            copiedLabel="Copied to Clipboard!"
            ms={2500}
          />
        </>
      }
    >
      <div className={styles.prompt}>
        <Chips<SpecPhase>
          label="Phase"
          items={written.map((value) => ({ value, label: phases[value].name }))}
          value={phase}
          onChange={setPhase}
        />
        <section>
          <h3>How to use in Google AI Studio / Gemini:</h3>
          <ol>
            <li>
              Click the <b>Copy Master Prompt</b> button below.
            </li>
            <li>
              Open <b>Google AI Studio</b> or <b>Gemini</b>.
            </li>
            <li>Paste the copied prompt directly into the prompt window.</li>
            <li>Gemini will execute and generate the complete {name} specification.</li>
          </ol>
        </section>
        <pre>{text}</pre>
      </div>
    </Dialog>
  );
}
