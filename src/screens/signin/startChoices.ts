/** What another screen asked this one to start with; asked once, then forgotten. */
import { startSignInWith } from "../../ui/page/signIn/startSignInWith.ts";

interface StartChoices {
  tab: "LOGIN" | "SIGNUP";
  who: "OWNER" | "STAFF";
  withCode: boolean;
}

export function takeStartChoices(): StartChoices {
  const tab = take("zr_auth_initial_tab", ["LOGIN", "SIGNUP"]);
  const asksForSignUp = new URLSearchParams(window.location.search).get("signup") === "1";
  return {
    tab: (tab as StartChoices["tab"]) ?? (asksForSignUp ? "SIGNUP" : "LOGIN"),
    who: take("zr_auth_tab_preference", ["STAFF"]) ? "STAFF" : "OWNER",
    withCode: take("zr_auth_login_method", ["PASSWORD", "OTP"]) === "OTP",
  };
}

/** Any other value stays where it is. */
function take(key: string, known: readonly string[]): string | undefined {
  try {
    const value = sessionStorage.getItem(key);
    if (value === null || !known.includes(value)) return undefined;
    sessionStorage.removeItem(key);
    return value;
  } catch {
    return undefined;
  }
}

/** The next sign-in opens on the password way of the sign-in tab. */
export function startWithPassword(): void {
  startSignInWith("LOGIN");
  try {
    sessionStorage.setItem("zr_auth_login_method", "PASSWORD");
  } catch {
    // Without a session store the sign-in screen starts there anyway.
  }
}
