/** Addresses that the build of the installer writes into the program; while it is developed, this machine's server. */

/** Empty when `process.env` was replaced by the build and the setting not given. */
const setting = (value: string | undefined): string => (value ?? "").trim().replace(/\/+$/, "");

/** The folder of the production server that holds `latest.yml` and the installer. */
export const updateFeedBaseUrl = (): string =>
  setting(process.env.UPDATE_FEED_BASE_URL) ||
  `${setting(process.env.VITE_PRODUCTION_API_ORIGIN) || "http://127.0.0.1:3000"}/downloads`;

export const installerUrl = (): string =>
  setting(process.env.VITE_INSTALLER_URL) || `${updateFeedBaseUrl()}/Quenvo-Rezu-Setup.exe`;
