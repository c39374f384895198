/** All areas' screens in one place. A new area or screen is found by its own `views.ts`, `pages.ts` or `background.ts`. */
import { isViewId } from "../../shared/views.ts";
import { whenIdle } from "../../ui/kit/hooks/whenIdle.ts";
import type { AreaPages, AreaViews, PageId, ShopWork, ViewDefinition } from "../../ui/page/view.ts";

const viewFiles = import.meta.glob<Record<string, AreaViews>>("../*/views.ts", { eager: true });
const pageFiles = import.meta.glob<Record<string, AreaPages>>("../*/pages.ts", { eager: true });
const workFiles = import.meta.glob<Record<string, ShopWork>>("../*/background.ts");

const tablesOf = <T>(files: Record<string, Record<string, T>>): T[] => Object.values(files).flatMap(Object.values);

const areaViews = tablesOf(viewFiles);
const pages: AreaPages = Object.assign({}, ...tablesOf(pageFiles));

/** The screen of a view for this kind of shop and person; none while no area offers one. */
export function findView(
  view: string,
  shop: Parameters<NonNullable<ViewDefinition["when"]>>[0],
  tables: readonly AreaViews[] = areaViews,
): ViewDefinition | undefined {
  if (!isViewId(view)) return undefined;
  const offers = tables.flatMap((table) => (table[view] as ViewDefinition | undefined) ?? []);
  return offers.find((offer) => offer.when?.(shop)) ?? offers.find((offer) => !offer.when);
}

export const findPage = <Page extends PageId>(page: Page): AreaPages[Page] => pages[page];

/** Starts what every area does for an open shop, once its first screen stands; answers the way to end all of it. */
export function startShopWork(shop: Parameters<ShopWork>[0]): () => void {
  let isOver = false;
  const ends: (() => void)[] = [];
  const start = async (file: string, load: () => Promise<Record<string, ShopWork>>) => {
    try {
      const works = Object.values(await load());
      for (const work of isOver ? [] : works) ends.push(work(shop) ?? (() => undefined));
    } catch (error) {
      // One area's trouble must not keep the others, or the counter, from working.
      console.warn(`[SHELL] Background work failed to start: ${file}`, error);
    }
  };
  const cancel = whenIdle(() => {
    for (const [file, load] of Object.entries(workFiles)) void start(file, load);
  });
  return () => {
    isOver = true;
    cancel();
    for (const end of ends) end();
  };
}
