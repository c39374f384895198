import { useSyncExternalStore } from "react";
import { onSavingTrouble, savingTrouble } from "../../utils/documents/index.ts";

/** Why the last bills are not on disk yet; null when they are. */
export const useUnsaved = (): string | null => useSyncExternalStore(onSavingTrouble, savingTrouble);
