import { useRef, useState } from "react";

export type SetupTask = "BT_SCAN" | "SCAN" | "DRIVER_INSTALL" | "TEST_PRINT";

export interface SetupMessage {
  kind: "ok" | "error";
  text: string;
}

/** What the panel is doing, and in one sentence how the last thing went. `after` sees what a task has changed. */
export function useSetupTask(after: () => void) {
  const [task, setTask] = useState<SetupTask>();
  const [message, setMessage] = useState<SetupMessage>();
  /** Runs one task at a time; a thrown sentence becomes the message. */
  const isRunning = useRef(false);
  const run = async (name: SetupTask, failure: string, work: () => Promise<string | undefined>) => {
    if (isRunning.current) return;
    isRunning.current = true;
    setTask(name);
    setMessage(undefined);
    try {
      const text = await work();
      if (text) setMessage({ kind: "ok", text });
    } catch (error) {
      setMessage({ kind: "error", text: (error as Error)?.message || failure });
    } finally {
      isRunning.current = false;
      setTask(undefined);
      after();
    }
  };

  return { task, message, setMessage, run };
}
