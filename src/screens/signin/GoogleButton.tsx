/** Signs a shop's owner in with Google, where the shop's server has a client id. */
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { GoogleKey } from "../../ui/page/signIn/GoogleKey.tsx";
import { Note } from "../../ui/page/signIn/Note.tsx";
import { useServer } from "../../ui/page/useServer.ts";
import { getSignupSource } from "../../utils/apiBase.ts";
import { ask, type SignInAnswer } from "./requests.ts";

interface GoogleButtonProps {
  /** Names the shop of somebody who is new. */
  businessName?: string | undefined;
  businessCategory?: string | undefined;
  onSignedIn(answer: SignInAnswer): Promise<void>;
}

export function GoogleButton({ businessName, businessCategory, onSignedIn }: GoogleButtonProps) {
  const clientId = useClientId();
  const { error, save: run } = useSaving();
  if (!clientId) return null;
  const signIn = (idToken: string) =>
    run(async () => {
      const name = businessName?.trim();
      const answer = await ask(
        "/api/auth/google",
        {
          idToken,
          ...(name && { businessName: name }),
          ...(businessCategory && { businessCategory }),
          signupSource: getSignupSource(),
        },
        "Google Sign-In failed.",
      );
      await onSignedIn(answer);
    });
  return (
    <>
      <Note tone="error">{error}</Note>
      <GoogleKey clientId={clientId} text="continue_with" onCredential={signIn} />
    </>
  );
}

/** The build's client id, replaced by the one that the server names. */
function useClientId(): string {
  const { answer } = useServer<{ googleClientId?: string | null }>("/api/auth/config");
  return answer?.googleClientId?.trim() || String(import.meta.env?.VITE_GOOGLE_CLIENT_ID ?? "").trim();
}
