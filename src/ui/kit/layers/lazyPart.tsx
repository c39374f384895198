/** Components whose code is fetched when they are first shown: `const Chart = lazyPart(() => import("./Chart.tsx"))`. */
import type { ComponentType } from "react";
import { showToast } from "../hooks/useToast.ts";
import { FetchedScreen, type Load } from "./FetchedScreen.tsx";

/** A part of a screen. Where its code does not come, the screen around it goes on working. */
export const lazyPart =
  <Props extends object>(load: Load<Props>): ComponentType<Props> =>
  (props) => <FetchedScreen load={load} props={props} isPart />;

interface Closable {
  onClose?(): void;
  onCancel?(): void;
}

/** What lies over a screen. Where its code does not come it is closed again, so that the next tap asks anew. */
export const lazyLayer =
  <Props extends Closable>(load: Load<Props>): ComponentType<Props> =>
  (props) => {
    const giveUp = (isOutdated: boolean) => {
      const text = isOutdated
        ? "Naya version aa gaya hai. Page ek baar reload karein."
        : "Internet ke bina yeh abhi nahi khul sakta. Thodi der mein dobara try karein.";
      showToast(text, "error");
      (props.onClose ?? props.onCancel)?.();
    };
    return <FetchedScreen load={load} props={props} isPart onFailed={giveUp} />;
  };
