/** A phone leaves the colour of a hover on whatever was tapped last: it stands only where a pointer can hover. */
import type { CSSOptions } from "vite";

type StylePlugin = Extract<
  NonNullable<Extract<CSSOptions["postcss"], object>["plugins"]>[number],
  { postcssPlugin: string }
>;

export const hoverWithPointer: StylePlugin = {
  postcssPlugin: "hover-with-pointer",
  Once(root, { AtRule }) {
    root.walkRules(/:hover/, (rule) => {
      const { parent } = rule;
      if (parent?.type === "atrule" && /hover/.test((parent as InstanceType<typeof AtRule>).params)) return;
      const isHover = (selector: string) => selector.includes(":hover");
      const others = rule.selectors.filter((selector) => !isHover(selector));
      const media = new AtRule({ name: "media", params: "(hover: hover)" });
      media.append(rule.clone({ selectors: rule.selectors.filter(isHover) }));
      rule.after(media);
      if (others.length > 0) rule.selectors = others;
      else rule.remove();
    });
  },
};
