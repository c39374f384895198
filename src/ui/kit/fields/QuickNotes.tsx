import styles from "./QuickNotes.module.css";

interface QuickNotesProps {
  notes: readonly string[];
  onAdd(note: string): void;
}

/** What is often wished of the kitchen; a tap adds it to the note below. */
export const QuickNotes = ({ notes, onAdd }: QuickNotesProps) => (
  <div className={styles.notes}>
    {notes.map((note) => (
      <button key={note} type="button" onClick={() => onAdd(note)}>
        + {note}
      </button>
    ))}
  </div>
);
