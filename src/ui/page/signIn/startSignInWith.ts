/** The tab on which the next sign-in screen of this window opens. */
export function startSignInWith(tab: "LOGIN" | "SIGNUP"): void {
  try {
    sessionStorage.setItem("zr_auth_initial_tab", tab);
  } catch {
    // Without a session store the sign-in screen opens on its first tab.
  }
}
