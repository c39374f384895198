/** The played phone: its key store, who is signed in on it, and its network. All of it ends with the page. */
import { dayMs, nowIso, nowMs } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { memoryOf } from "../../utils/memory.ts";
import { MOBILE_DEMO_USER, sampleBusiness, sampleDevice, sampleHardware, sampleNotifications } from "./samples.ts";
import type {
  MobileDeviceInfo,
  MobileHardwareState,
  MobilePushNotification,
  MobileSession,
  MobileUser,
  NetworkState,
} from "./types.ts";

/**
 * Everything that changes while the phone is played is held here, so that one fresh start resets
 * it all together.
 */
interface Phone {
  keys: Map<string, string>;
  /**
   * Undefined until somebody signs in or getMobileSession fills in the default.
   */
  session: MobileSession | undefined;
  device: MobileDeviceInfo;
  hardware: MobileHardwareState;
  notifications: MobilePushNotification[];
}

/**
 * The function builds a whole new state on each run. The device and hardware are spread so that
 * later changes stay off the shared samples.
 */
export const phone = memoryOf<Phone>(() => ({
  keys: new Map(),
  session: undefined,
  device: { ...sampleDevice },
  hardware: { ...sampleHardware },
  notifications: sampleNotifications(),
}));

/**
 * Every access goes through this prefix, so "access_token" lies under "keystore_access_token" and
 * callers never see the longer name.
 */
const slot = (key: string) => `keystore_${key}`;

/**
 * The methods are async although the map answers at once, so callers must await them as they would
 * a real key store.
 */
export const MobileSecureStorage = {
  async setItem(key: string, value: string): Promise<void> {
    phone.now.keys.set(slot(key), value);
  },
  async getItem(key: string): Promise<string | null> {
    // A missing key gives null instead of undefined, while a stored empty string comes back as it
    // is.
    return phone.now.keys.get(slot(key)) ?? null;
  },
  async removeItem(key: string): Promise<void> {
    phone.now.keys.delete(slot(key));
  },
  async clear(): Promise<void> {
    // Empties the keys alone; the session stays signed in.
    phone.now.keys.clear();
  },
};

/**
 * The two token references are fixed labels. The token values themselves go into the key store and
 * are not part of the session.
 */
const newSession = (sessionId: string, businessId: string, branchId: string, user: MobileUser): MobileSession => ({
  sessionId,
  userId: user.id,
  businessId,
  branchId,
  counterId: "counter_01",
  tokenRef: "vault_ref_active",
  refreshTokenRef: "vault_ref_refresh",
  expiresAt: new Date(nowMs() + dayMs).toISOString(),
  biometricUnlocked: true,
  user,
});

const sampleBranch = "branch_main_delhi";

/**
 * Both tokens are stored before the session is set. Until this resolves, getMobileSession still
 * gives the earlier session or makes the default one, so await it before calling on behalf of the
 * new business.
 */
export async function createMobileSession(
  businessId = sampleBusiness,
  branchId = sampleBranch,
  user = MOBILE_DEMO_USER,
): Promise<MobileSession> {
  const token = (kind: string) => `mbl_${kind}_${randomBase36(12)}_${nowMs()}`;
  await MobileSecureStorage.setItem("access_token", token("tok"));
  await MobileSecureStorage.setItem("refresh_token", token("ref"));
  const session = newSession(`sess_mbl_${nowMs()}`, businessId, branchId, user);
  phone.now.session = session;
  // A shallow copy: changing its branchId doesn't touch the phone's session, but its user is the
  // same object.
  return { ...session };
}

/**
 * Never answers empty. Without a session it makes the sample business's one and keeps it, so a
 * mere read signs the phone in, though it puts no tokens in the key store.
 */
export function getMobileSession(): MobileSession {
  phone.now.session ??= newSession("sess_mbl_default", sampleBusiness, sampleBranch, MOBILE_DEMO_USER);
  return { ...phone.now.session };
}

export function setMobileSessionScope(branchId: string, counterId: string): boolean {
  const { session } = phone.now;
  if (!session) return false;
  // Puts a new object in place, so session copies handed out earlier keep their old branch and
  // counter.
  phone.now.session = { ...session, branchId, counterId };
  return true;
}

export function setMobileNetworkState(networkState: NetworkState): void {
  // Changes the phone's own device object. Copies from getMobileDeviceInfo don't follow, so ask
  // again after a change.
  phone.now.device.networkState = networkState;
}

export const getMobileDeviceInfo = (): MobileDeviceInfo => ({ ...phone.now.device });
export const getMobileHardwareState = (): MobileHardwareState => ({ ...phone.now.hardware });

/**
 * The const assertion keeps success as the literal true rather than boolean, which lets a check on
 * it tell this shape from a denied one.
 */
export const answered = <Data>(data: Data) => ({ success: true, data, timestamp: nowIso() }) as const;
export const denied = (code: string, message: string, status: number) =>
  ({ success: false, error: { code, message, status }, timestamp: nowIso() }) as const;
