import { version } from "../../package.json";

/** The version that people see and that updates are compared with. */
export const APP_VERSION: string = version;
