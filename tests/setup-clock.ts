import { clockAhead, moveClock } from "./support/clock.ts";

moveClock(clockAhead());
