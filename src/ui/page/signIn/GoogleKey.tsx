/** Google's own sign-in button, drawn by Google's script. */
import { useEffect, useRef } from "react";

interface IdentityService {
  initialize(options: { client_id: string; callback(response: { credential?: string }): void }): void;
  renderButton(holder: HTMLElement, options: Record<string, unknown>): void;
}

const identityService = (): IdentityService | undefined =>
  (window as { google?: { accounts?: { id?: IdentityService } } }).google?.accounts?.id;

interface GoogleKeyProps {
  clientId: string;
  text: "continue_with" | "signin_with";
  /** The proof that Google hands back, for the server to check. */
  onCredential(idToken: string): void;
}

export function GoogleKey({ clientId, text, onCredential }: GoogleKeyProps) {
  const holder = useRef<HTMLDivElement>(null);
  const latest = useRef(onCredential);
  latest.current = onCredential;

  useEffect(() => {
    let isShown = true;
    const draw = () => {
      const service = identityService();
      if (!isShown || !holder.current || !service) return;
      holder.current.replaceChildren();
      service.initialize({
        client_id: clientId,
        callback: ({ credential }) => credential && latest.current(credential),
      });
      service.renderButton(holder.current, {
        theme: "outline",
        size: "large",
        width: 340,
        text,
        shape: "rectangular",
      });
    };
    const stopWaiting = whenScriptIsThere(draw);
    return () => {
      isShown = false;
      stopWaiting();
    };
  }, [clientId, text]);

  return <div ref={holder} style={{ display: "flex", justifyContent: "center", minHeight: "2.75rem" }} />;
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
