import { useCallback, useEffect, useRef, useState } from "react";

export interface SuiteRun<Report> {
  /** Of the last run; none before the first, nor of one that broke off. */
  report: Report | undefined;
  isRunning: boolean;
  hasBrokenOff: boolean;
  start(): void;
}

interface SuiteOptions {
  /** Lets the running state be painted before a run that holds the page up. */
  delayMs?: number;
  /** Begins when the screen opens: once for each opening, and not at all when it closes before the delay has passed. */
  startsItself?: boolean;
  /** The old rows go when a new run begins, instead of when it ends. */
  clears?: boolean;
}

/** Starts a verification suite from its screen and keeps the last report for as long as the screen is open. */
export function useSuite<Report>(
  run: () => Report | Promise<Report>,
  { delayMs = 0, startsItself = false, clears = false }: SuiteOptions = {},
): SuiteRun<Report> {
  const [report, setReport] = useState<Report>();
  const [isRunning, setRunning] = useState(false);
  const [hasBrokenOff, setBrokenOff] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useRef(run);
  useEffect(() => {
    latest.current = run;
  });

  const start = useCallback(() => {
    if (timer.current) return;
    setRunning(true);
    setBrokenOff(false);
    if (clears) setReport(undefined);
    timer.current = setTimeout(async () => {
      try {
        setReport(await latest.current());
      } catch (error) {
        console.error("The suite broke off.", error);
        setReport(undefined);
        setBrokenOff(true);
      }
      timer.current = undefined;
      setRunning(false);
    }, delayMs);
  }, [delayMs, clears]);

  useEffect(() => {
    if (startsItself) start();
    return () => {
      clearTimeout(timer.current);
      timer.current = undefined;
    };
  }, [startsItself, start]);

  return { report, isRunning, hasBrokenOff, start };
}
