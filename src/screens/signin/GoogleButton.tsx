/** Google's own sign-in button; drawn by Google's script, and only where the shop's server has a client id. */
import { useEffect, useRef } from "react";
import { useSaving } from "../../ui/kit/useSaving.ts";
import { useServer } from "../../ui/page/useServer.ts";
import { getSignupSource } from "../../utils/apiBase.ts";
import { Note } from "./Note.tsx";
import { ask, type SignInAnswer } from "./requests.ts";

interface IdentityService {
  initialize(options: { client_id: string; callback(response: { credential?: string }): void }): void;
  renderButton(holder: HTMLElement, options: Record<string, unknown>): void;
}

const identityService = (): IdentityService | undefined =>
  (window as { google?: { accounts?: { id?: IdentityService } } }).google?.accounts?.id;

interface GoogleButtonProps {
  /** Names the shop of somebody who is new. */
  businessName?: string | undefined;
  onSignedIn(answer: SignInAnswer): Promise<void>;
}

export function GoogleButton({ businessName, onSignedIn }: GoogleButtonProps) {
  const holder = useRef<HTMLDivElement>(null);
  const clientId = useClientId();
  const { error, save: run } = useSaving();
  const latest = useRef({ businessName, onSignedIn });
  latest.current = { businessName, onSignedIn };

  useEffect(() => {
    if (!clientId) return;
    let isShown = true;
    const draw = () => {
      const service = identityService();
      if (!isShown || !holder.current || !service) return;
      holder.current.replaceChildren();
      service.initialize({
        client_id: clientId,
        callback: ({ credential }) => {
          if (!credential) return;
          run(async () => {
            const name = latest.current.businessName?.trim();
            const answer = await ask(
              "/api/auth/google",
              { idToken: credential, ...(name && { businessName: name }), signupSource: getSignupSource() },
              { refused: "Google Sign-In failed.", failed: "Unable to sign in with Google." },
            );
            await latest.current.onSignedIn(answer);
          });
        },
      });
      service.renderButton(holder.current, {
        theme: "outline",
        size: "large",
        width: 340,
        text: "continue_with",
        shape: "rectangular",
      });
    };
    const stopWaiting = whenScriptIsThere(draw);
    return () => {
      isShown = false;
      stopWaiting();
    };
  }, [clientId, run]);

  if (!clientId) return null;
  return (
    <>
      <Note tone="error">{error}</Note>
      <div ref={holder} style={{ display: "flex", justifyContent: "center", minHeight: "2.75rem" }} />
    </>
  );
}

/** The build's client id, replaced by the one that the server names. */
function useClientId(): string {
  const { answer } = useServer<{ googleClientId?: string | null }>("/api/auth/config");
  return answer?.googleClientId?.trim() || String(import.meta.env?.VITE_GOOGLE_CLIENT_ID ?? "").trim();
}

/** Loads the script once for the page. */
function whenScriptIsThere(then: () => void): () => void {
  if (identityService()) {
    then();
    return () => undefined;
  }
  let script = document.querySelector<HTMLScriptElement>('script[data-zr-gsi="true"]');
  if (!script) {
    script = document.createElement("script");
    script.src = "https://accounts.google.com/gsi/client";
    script.async = true;
    script.defer = true;
    script.dataset.zrGsi = "true";
    document.head.append(script);
  }
  const waitingFor = script;
  waitingFor.addEventListener("load", then);
  return () => waitingFor.removeEventListener("load", then);
}
