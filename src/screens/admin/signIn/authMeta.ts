/** What the server says to everybody about the console's sign-in. */
import { useServer } from "../../../ui/page/useServer.ts";

export interface AuthMeta {
  authorizedEmail: string;
  recoveryEmail: string;
  authorizedEmails: string[];
  googleClientId: string;
}

const unknown: AuthMeta = { authorizedEmail: "", recoveryEmail: "", authorizedEmails: [], googleClientId: "" };

export const useAuthMeta = (): AuthMeta => useServer<AuthMeta>("/api/admin/auth-meta").answer ?? unknown;
