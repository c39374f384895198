/** The staff's own door: their login ID with a password or PIN, or a code by e-mail. */
import { Button, PasswordInput, TextInput } from "@mantine/core";
import { useEffect, useRef, useState } from "react";
import { getDefaultViewForModules, isAdminRoleCode, sanitizeAllowedModules } from "../../shared/staffModules.ts";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { CodeField } from "../../ui/page/signIn/CodeField.tsx";
import { Note } from "../../ui/page/signIn/Note.tsx";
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
import { type SignInAnswer, sendSignInCode, sessionOf, signInAsStaff, verifySignInCode } from "./requests.ts";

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
  const { isBusy, error, clearError, save: run } = useSaving();
  const [query] = useState(() => new URLSearchParams(window.location.search));
  const [hasOwner] = useState(isOwnerSession);
  const resumable = useResumableSession();
  const [shop, setShop] = useState(firstOf(query, "shop", "code"));
  const [invitedId] = useState(() => firstOf(query, "id", "staff", "mobile"));
  const [identifier, setIdentifier] = useState(invitedId);
  const [way, setWay] = useState<"PASSWORD" | "OTP">("PASSWORD");
  const [password, setPassword] = useState("");
  const [sentNote, setSentNote] = useState("");
  const [code, setCode] = useState("");
  const [isResetting, setResetting] = useState(false);
  const isVerifying = way === "OTP" && !!sentNote;

  const arrive = (session: AuthSession, label: string) => {
    finishPortalSignIn(session, label);
    rememberFirstView(session);
    onAuthenticated(session);
  };
  const arriveWith = (answer: SignInAnswer, label: string) => arrive({ ...sessionOf(answer), isNewUser: false }, label);

  const submit = () =>
    run(async () => {
      if (way === "PASSWORD") {
        const texts = {
          refused: "Invalid Shop Code, Staff ID, or Password/PIN.",
          failed: "Unable to sign in. Please verify your details.",
        };
        arriveWith(await signInAsStaff(shop, identifier, password.trim(), texts), "Staff Portal (/staff-login)");
      } else if (isVerifying) {
        arriveWith(await verifySignInCode(identifier, code, true), "Staff Portal OTP (/staff-login)");
      } else {
        setSentNote(await sendSignInCode(identifier, true));
      }
    });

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
          identifier={identifier}
          onIdentifier={setIdentifier}
          isStaff
          onClose={() => setResetting(false)}
          onDone={(newPassword) => {
            setPassword(newPassword);
            setWay("PASSWORD");
            setResetting(false);
          }}
        />
      ) : (
        <>
          <div>
            <p className={styles.foot}>Meri Haziri, Hisab & Duty Workspace</p>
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
          <ChoiceButtons
            label="How to sign in"
            items={[
              { value: "PASSWORD", label: "Password / PIN" },
              { value: "OTP", label: "Gmail OTP" },
            ]}
            value={way}
            onChange={(next) => {
              setWay(next);
              setSentNote("");
              setCode("");
              clearError();
            }}
          />
          <form
            className={styles.form}
            onSubmit={(event) => {
              event.preventDefault();
              submit();
            }}
          >
            <Note tone="error">{error}</Note>
            <Note tone="info">{sentNote}</Note>
            {way === "PASSWORD" && (
              <TextInput
                label="Shop Mobile Number / Shop Code (Optional)"
                value={shop}
                onChange={(event) => setShop(event.currentTarget.value)}
              />
            )}
            <TextInput
              label={
                way === "PASSWORD"
                  ? "Staff Mobile Number / Login ID / Email *"
                  : "Registered Staff Gmail or Linked Mobile *"
              }
              description={
                way === "OTP" ? "6-digit OTP is delivered strictly to your Registered Gmail inbox." : undefined
              }
              autoComplete="username"
              autoFocus={!invitedId}
              required
              withAsterisk={false}
              readOnly={isVerifying}
              value={identifier}
              onChange={(event) => setIdentifier(event.currentTarget.value)}
            />
            {way === "PASSWORD" && (
              <>
                <PasswordInput
                  label="Password or 4-Digit PIN *"
                  placeholder="Enter Password or 4-digit PIN"
                  autoComplete="current-password"
                  // Whoever comes by the owner's link has only the PIN left to type.
                  autoFocus={!!invitedId}
                  required
                  withAsterisk={false}
                  value={password}
                  onChange={(event) => setPassword(event.currentTarget.value)}
                />
                <div className={styles.links}>
                  <span />
                  <button type="button" className={styles.link} onClick={() => setResetting(true)}>
                    Forgot PIN / Password?
                  </button>
                </div>
              </>
            )}
            {isVerifying && (
              <>
                <CodeField value={code} onChange={setCode} />
                <button type="button" className={styles.link} onClick={() => setSentNote("")}>
                  Change Staff Number
                </button>
              </>
            )}
            <Button type="submit" size="lg" loading={isBusy}>
              {way === "PASSWORD"
                ? "Open Meri Haziri & Duty Desk"
                : isVerifying
                  ? "Verify & Open Staff Account"
                  : "Send 6-Digit Gmail OTP"}
            </Button>
          </form>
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

const firstOf = (query: URLSearchParams, ...names: string[]): string =>
  names.map((name) => query.get(name)?.trim()).find((text) => text) ?? "";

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
