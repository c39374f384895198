/** Where the installed program begins. */
import { electronHost } from "./hosts/electron.ts";
import { startDesktop } from "./program.ts";

void startDesktop(electronHost());
