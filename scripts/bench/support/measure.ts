/** Measures one file of `scripts/bench/` and tells its lines to the process that asked. */
import type { Measure } from "./figures.ts";

const { default: measure } = (await import(`../${process.argv[2]}`)) as { default: Measure };
const figures = await measure();
process.send!(figures, () => process.exit());
