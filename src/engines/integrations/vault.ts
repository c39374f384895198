/** The one place with tokens in it. It says whether there is one and how long it holds, and hands none out. */
import { nowMs } from "../../shared/clock.ts";
import { memoryOf } from "../../utils/memory.ts";

interface Tokens {
  accessToken: string;
  refreshToken?: string | undefined;
  expiresAt: number;
  tokenType: "Bearer";
}

const vault = memoryOf(() => ({ tokens: new Map<string, Tokens>() }));

export const IntegrationTokenVault = {
  storeToken(refId: string, accessToken: string, refreshToken?: string, expiresInSec = 3600): void {
    const expiresAt = nowMs() + expiresInSec * 1000;
    vault.now.tokens.set(refId, { accessToken, refreshToken, expiresAt, tokenType: "Bearer" });
  },
  isExpired(refId: string): boolean {
    const tokens = vault.now.tokens.get(refId);
    return !tokens || nowMs() >= tokens.expiresAt;
  },
  revoke: (refId: string): void => void vault.now.tokens.delete(refId),
  hasToken: (refId: string): boolean => vault.now.tokens.has(refId),
  keepState: vault.keepState,
};
