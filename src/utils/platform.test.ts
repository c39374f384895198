import { afterEach, expect, test, vi } from "vitest";
import { setClock } from "../shared/clock.ts";
import { eventually } from "../shared/testEventually.ts";
import { ANDROID_BACK_EVENT, APP_TOAST_EVENT, detectRuntimePlatform, registerAndroidBackHandler } from "./platform.ts";

afterEach(() => {
  setClock();
  vi.unstubAllGlobals();
});

test("back closes what is open, warns once, and leaves the app only on a quick second press", async () => {
  let pressBack: (event: { canGoBack?: boolean }) => void = () => undefined;
  const exit = vi.fn();
  const remove = vi.fn();
  const back = vi.fn();
  const app = {
    exit,
    onBackButton: async (pressed: typeof pressBack) => {
      pressBack = pressed;
      return { remove };
    },
  };
  const page = Object.assign(new EventTarget(), { quenvoAndroid: { app }, history: { length: 3, back } });
  vi.stubGlobal("window", page);
  const toasts: string[] = [];
  page.addEventListener(APP_TOAST_EVENT, (event) => toasts.push((event as CustomEvent).detail));

  let isDialogOpen = true;
  const stop = registerAndroidBackHandler(() => isDialogOpen);
  setClock(10_000);
  pressBack({});
  expect(toasts).toHaveLength(0);
  isDialogOpen = false;
  page.dispatchEvent(new Event(ANDROID_BACK_EVENT));
  setClock(12_000);
  pressBack({});
  expect([toasts.length, exit.mock.calls.length]).toEqual([2, 0]);
  setClock(13_500);
  pressBack({});
  expect(exit).toHaveBeenCalledOnce();
  pressBack({ canGoBack: true });
  expect(back).toHaveBeenCalledOnce();

  stop();
  await eventually(() => expect(remove).toHaveBeenCalledOnce());
});

test("the desktop shell is recognised before anything that its user agent says", () => {
  vi.stubGlobal("navigator", { userAgent: "Android" });
  const location = { protocol: "http:", hostname: "localhost" };
  vi.stubGlobal("window", { quenvoDesktop: { isDesktop: true }, quenvoAndroid: { app: {} }, location });
  expect(detectRuntimePlatform()).toBe("DESKTOP_SHELL");
  vi.stubGlobal("window", { quenvoAndroid: { app: {} }, location });
  expect(detectRuntimePlatform()).toBe("ANDROID_SHELL");
  vi.stubGlobal("window", { location });
  expect(detectRuntimePlatform()).toBe("WEB_BROWSER");
});
