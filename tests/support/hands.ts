/** Two ways to use the same screen: with a mouse, and with nothing but keys. */
import type { Locator, Page } from "playwright-core";

export interface Hands {
  /** A button, tab, link or menu item. */
  press(target: Locator): Promise<void>;
  type(field: Locator, text: string): Promise<void>;
  choose(select: Locator, option: string): Promise<void>;
}

export const mouse = (): Hands => ({
  press: (target) => target.click(),
  type: (field, text) => field.fill(text),
  choose: async (select, option) => {
    await select.selectOption(option);
  },
});

/** Goes to everything by Tab, within tabs and menus by arrows, as somebody without a mouse does. */
export const keyboard = ({ keyboard: keys }: Page): Hands => {
  const walkTo = async (target: Locator) => {
    await target.waitFor();
    for (let steps = 0; steps < 150; steps++) {
      const key = await target.evaluate((element) => {
        const focused = document.activeElement;
        if (element === focused) return undefined;
        const group = element.closest("[role=tablist], [role=menu]");
        if (!group?.contains(focused)) return "Tab";
        return group.getAttribute("role") === "menu" ? "ArrowDown" : "ArrowRight";
      });
      if (!key) return;
      await keys.press(key);
    }
    throw new Error(`No key leads to ${target}`);
  };
  return {
    press: async (target) => {
      await walkTo(target);
      await keys.press("Enter");
    },
    type: async (field, text) => {
      await walkTo(field);
      await keys.press("Control+a");
      await keys.type(text);
    },
    choose: async (select, option) => {
      await walkTo(select);
      await keys.type(option);
    },
  };
};

/** A barcode scanner: keys 4 ms apart and Enter, however slow the machine is on which the test runs. */
export async function scan(page: Page, code: string): Promise<void> {
  const device = await page.context().newCDPSession(page);
  // Keys carry the machine's time, not the one that the test has set.
  const start = (performance.timeOrigin + performance.now()) / 1000;
  const keys = [
    ...[...code].map((key) => ({ key, text: key })),
    { key: "Enter", text: "\r", windowsVirtualKeyCode: 13 },
  ];
  for (const [at, key] of keys.entries()) {
    const timestamp = start + at * 0.004;
    await device.send("Input.dispatchKeyEvent", { type: "keyDown", ...key, timestamp });
    await device.send("Input.dispatchKeyEvent", { type: "keyUp", key: key.key, timestamp: timestamp + 0.001 });
  }
  await device.detach();
}
