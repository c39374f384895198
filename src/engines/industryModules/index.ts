/** Industry modules: the catalogue, what a business switched on, and the record books of special trades. */
import * as catalogue from "./catalogue.ts";
import * as configuration from "./configuration.ts";
import * as features from "./features.ts";
import * as access from "./rights.ts";
import * as store from "./store.ts";
import * as automotive from "./verticals/automotive.ts";
import * as electronics from "./verticals/electronics.ts";
import * as gas from "./verticals/gas.ts";
import * as healthcare from "./verticals/healthcare.ts";
import * as hospitality from "./verticals/hospitality.ts";

export const IndustryModuleEngine = {
  ...catalogue,
  ...features,
  ...configuration,
  ...access,
  ...store,
  ...automotive,
  ...hospitality,
  ...healthcare,
  ...electronics,
  ...gas,
};

export type * from "./types.ts";
