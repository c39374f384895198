/** The owner's phone app, played inside the page: nothing of it leaves the page, and nothing of it is stored. */
export { MobileApiClient, type MobileDashboard } from "./client.ts";
export { MOBILE_DEMO_USER } from "./samples.ts";
export {
  createMobileSession,
  getMobileDeviceInfo,
  getMobileHardwareState,
  getMobileSession,
  MobileSecureStorage,
  phone,
  setMobileNetworkState,
  setMobileSessionScope,
} from "./session.ts";
export type * from "./types.ts";
