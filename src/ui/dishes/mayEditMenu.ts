/** Whose dishes, rates and categories the shop takes over. Anybody else's would stay on his own till. */
import { mayWrite } from "../../utils/restaurantOmniEngine/merge/rights.ts";
import type { ViewActor } from "../page/view.ts";

export const mayEditMenu = ({ isAdmin, allowedModules }: ViewActor): boolean =>
  isAdmin || mayWrite("categories/", allowedModules);
