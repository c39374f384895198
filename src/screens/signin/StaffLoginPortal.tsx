/** The staff's own door: their login ID with a password or PIN, or a code by e-mail. */
import { Button } from "@mantine/core";
import { useEffect, useRef, useState } from "react";
import { getDefaultViewForModules, isAdminRoleCode, sanitizeAllowedModules } from "../../shared/staffModules.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import styles from "../../ui/page/signIn/SignInPage.module.css";
import { SignInPage } from "../../ui/page/signIn/SignInPage.tsx";
import { signOut } from "../../ui/page/signOut.ts";
import type { PageProps } from "../../ui/page/view.ts";
import {
  type AuthSession,
  getEffectiveAuthSession,
  getStoredStaffSession,
  isOwnerSession,
  restoreAuthSession,
} from "../../utils/apiBase.ts";
import { parseStaffAccessFromRoleCode } from "../../utils/counterStaffEngine/session.ts";
import { finishPortalSignIn } from "./finishSignIn.ts";
import { ResetPanel, type ResetTexts } from "./ResetPanel.tsx";
import { sessionOf } from "./requests.ts";
import { type StaffCredentials, StaffSignInForm } from "./StaffSignInForm.tsx";

const resetTexts: ResetTexts = {
  newPassword: "New Password or 4-Digit PIN",
  send: (identifier) => `Send Reset OTP for ${identifier || "Account"}`,
  save: "Verify OTP & Update PIN/Password",
};

export default function StaffLoginPortal({
  onAuthenticated,
  onBackToWebsite,
  onBackToAdmin,
}: PageProps["staff-login"]) {
  const [hasOwner] = useState(isOwnerSession);
  const resumable = useResumableSession();
  const [invitation] = useState(invitationIn);
  const [typed, setTyped] = useState(invitation);
  const [isResetting, setResetting] = useState(false);
  const type = (changes: Partial<StaffCredentials>) => setTyped((now) => ({ ...now, ...changes }));

  const arrive = async (session: AuthSession, label: string) => {
    await finishPortalSignIn(session, label);
    rememberFirstView(session);
    onAuthenticated(session);
  };

  const back =
    hasOwner && onBackToAdmin
      ? { label: "Back to Admin Dashboard", onClick: onBackToAdmin }
      : { label: "Quenvo Home", onClick: onBackToWebsite };

  return (
    <SignInPage back={back} aside={<StateBadge tone="accent">Staff Portal</StateBadge>}>
      {isResetting ? (
        <ResetPanel
          title="Reset Staff / Co-Admin Password via OTP"
          idLabel="Username, Mobile, or Gmail"
          texts={resetTexts}
          identifier={typed.identifier}
          onIdentifier={(identifier) => type({ identifier })}
          isStaff
          onClose={() => setResetting(false)}
          onDone={(newPassword) => {
            type({ password: newPassword });
            setResetting(false);
          }}
        />
      ) : (
        <>
          <div>
            <StateBadge>Meri Haziri, Hisab & Duty Workspace</StateBadge>
            <h1 className={styles.heading}>Staff Login Portal</h1>
            <p className={styles.lead}>
              Shop Mobile / Code aur aapka Staff ID + Password (ya 4-digit PIN) daal kar apna dashboard kholein.
            </p>
          </div>
          {resumable && (
            <div className={styles.resume}>
              <span>
                Signed in as {resumable.user.fullName}
                <small>{resumable.tenant.name}</small>
              </span>
              <Button variant="default" onClick={() => arrive(resumable, "Resumed Staff Session")}>
                Open Now
              </Button>
            </div>
          )}
          <StaffSignInForm
            typed={typed}
            onType={type}
            isInvited={invitation.identifier !== ""}
            onForgotten={() => setResetting(true)}
            onSignedIn={(answer, label) => arrive({ ...sessionOf(answer), isNewUser: false }, label)}
          />
          <div className={styles.links}>
            <span className={styles.foot} style={{ alignSelf: "center" }}>
              Role-Protected Staff Access
            </span>
            <button
              type="button"
              className={styles.link}
              onClick={() => {
                signOut();
                onBackToWebsite();
              }}
            >
              Owner Login →
            </button>
          </div>
        </>
      )}
    </SignInPage>
  );
}

/** Who comes by the owner's link finds the shop and the own ID typed in. */
function invitationIn(): StaffCredentials {
  const query = new URLSearchParams(window.location.search);
  const firstOf = (...names: string[]) => names.map((name) => query.get(name)?.trim()).find((text) => text) ?? "";
  return { shop: firstOf("shop", "code"), identifier: firstOf("id", "staff", "mobile"), password: "" };
}

/** A staff member's session that still stands on this device. */
function useResumableSession(): AuthSession | null {
  const [session, setSession] = useState<AuthSession | null>(null);
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    restoreAuthSession()
      .then((restored) => {
        const found = getStoredStaffSession() ?? restored ?? getEffectiveAuthSession();
        const role = found?.user.role.toUpperCase() ?? "";
        if (isOpen.current && found && (role.startsWith("STAFF_") || role === "CO_ADMIN")) setSession(found);
      })
      .catch(() => undefined);
    return () => {
      isOpen.current = false;
    };
  }, []);
  return session;
}

/** The shell opens this view first: a waiter's tables, a chef's tickets, an admin's dashboard. */
function rememberFirstView({ user }: AuthSession): void {
  const view = isAdminRoleCode(user.role)
    ? "dashboard"
    : getDefaultViewForModules(
        sanitizeAllowedModules(user.allowedModules, user.role),
        parseStaffAccessFromRoleCode(user.role) ?? "CASHIER",
      );
  try {
    sessionStorage.setItem("zr_open_view_after_login", view);
  } catch {
    // The shell then opens the member's first allowed view.
  }
}
