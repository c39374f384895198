import { type SyntheticEvent, useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";

/** What somebody presses; a tap on its picture or its words is a tap on it. */
const controls = "button, a, label, input, select, summary, [role=option]";

const hold = (event: SyntheticEvent) => {
  event.preventDefault();
  event.stopPropagation();
};

/**
 * What is tapped in a layer while it saves is done as soon as it has saved, so that nobody taps it again. Left out are
 * the second tap on what saves, and everything after a refusal: that was meant for a form that is done.
 * The keyboard, too, finds its place again: a button that turns its wheel loses the focus.
 */
export function useHeldTaps(isBusy: boolean, isRefused: boolean, onClose: () => void) {
  const isBusyNow = useRef(isBusy);
  const pressed = useRef<Element>(null);
  const focused = useRef<Element>(null);
  const held = useRef<(() => void)[]>([]);
  const closeNow = useEffectEvent(onClose);

  useLayoutEffect(() => {
    isBusyNow.current = isBusy;
    if (isBusy) focused.current = document.activeElement;
  }, [isBusy]);

  useEffect(() => {
    if (isBusy) return;
    const isLost = !document.activeElement || document.activeElement === document.body;
    if (isLost && focused.current instanceof HTMLElement) focused.current.focus({ preventScroll: true });
    focused.current = null;
    if (isRefused) held.current = [];
    let timer: ReturnType<typeof setTimeout> | undefined;
    // One by one, since each of them may save something as well.
    const goOn = () => {
      const [next, ...later] = held.current;
      if (!next || isBusyNow.current) return;
      held.current = later;
      next();
      timer = setTimeout(goOn);
    };
    if (held.current.length > 0) timer = setTimeout(goOn);
    return () => clearTimeout(timer);
  }, [isBusy, isRefused]);

  return {
    closeWhenFree: () => {
      if (isBusyNow.current) held.current.push(() => closeNow());
      else onClose();
    },
    onClickCapture: (event: SyntheticEvent) => {
      const control = event.target instanceof Element ? event.target.closest<HTMLElement>(controls) : null;
      if (!isBusyNow.current) {
        pressed.current = control;
        return;
      }
      hold(event);
      if (!control || control === pressed.current) return;
      // Under other words the same key means a step that nobody has read yet.
      const words = control.textContent;
      held.current.push(() => control.isConnected && control.textContent === words && control.click());
    },
    // Enter in a field sends the form that is being saved already.
    onSubmitCapture: (event: SyntheticEvent) => {
      if (isBusyNow.current) hold(event);
    },
  };
}
