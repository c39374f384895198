/** Who may sign in for the shop, what each may open, and his password. */

import { Button } from "@mantine/core";
import { Plus, RefreshCw, ShieldAlert, Users } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { sentenceOf } from "../../../shared/refused.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { useStaffSession } from "../../../ui/staff/useStaffSession.ts";
import { originForPhones } from "../../../ui/tables/qrOrderAddress.ts";
import { usePhoneAddress } from "../../../ui/tables/usePhoneAddress.ts";
import {
  CounterStaffEngine,
  STAFF_SESSION_UPDATED_EVENT,
  type StaffAccountRecord,
} from "../../../utils/counterStaffEngine/index.ts";
import { buildStaffLoginShare, type StaffLoginShare } from "../loginShare.ts";
import { ShareLogin } from "../ShareLogin.tsx";
import { useSignal } from "../useSignal.ts";
import { LoginCard } from "./LoginCard.tsx";
import { CreateLoginForm, EditLoginForm, PasswordForm } from "./LoginForms.tsx";
import styles from "./Logins.module.css";

interface StaffCredentialsPanelProps {
  businessId: string;
  businessName: string;
  /** Each change to a number above 0 opens the form for a new login. */
  openCreateSignal?: number;
}

/**
 * Stands in the badge, as in "3 / 25 Staff"; the panel does not compare the list with it.
 */
const mostLogins = 25;

/**
 * One value for whichever dialog is open, so two can never be open together. Each kind except
 * create carries the member it is about, as he was when the dialog was opened.
 */
type Layer =
  | { is: "create" }
  | { is: "edit"; member: StaffAccountRecord }
  | { is: "password"; member: StaffAccountRecord }
  | { is: "share"; member: StaffAccountRecord };

/**
 * Lists the logins of one shop and opens the dialogs that change them. Changes go to
 * CounterStaffEngine, and the list is read back from its cache, so no handler here edits the list
 * itself.
 */
export function StaffCredentialsPanel({ businessId, businessName, openCreateSignal = 0 }: StaffCredentialsPanelProps) {
  const session = useStaffSession();
  const { isRestaurant } = useIndustry();
  const say = useToast(4500, "logins");
  // Reads the cached list, with the engine's session event as the sign to read it again. The fetch
  // below returns no list; its result is expected to arrive by this way.
  const members = useStore(() => CounterStaffEngine.getCachedVerifiedStaff(businessId), STAFF_SESSION_UPDATED_EVENT);
  // Fetches when the panel opens and when the shop changes. The same refresh serves the Sync
  // button, and isLoading turns its icon.
  const [isLoading, refresh] = useFetchedStaff(businessId);
  const origin = originForPhones(usePhoneAddress().publicOrigin);
  const [layer, setLayer] = useState<Layer>();
  // Closes a dialog only if it is still the one open. After a login is made, onMade has already
  // put "share" in place of "create"; a late close("create") then finds "share" and leaves it,
  // where a plain setLayer(undefined) would shut the share dialog at once.
  const close = (is: Layer["is"]) => () => setLayer((open) => (open?.is === is ? undefined : open));
  useSignal(openCreateSignal, () => setLayer({ is: "create" }));

  // Stands below the hooks because React needs the same hooks in the same order at each render,
  // and the session mode can change while the panel is open. For a staff session the fetch
  // therefore still runs; what changes is what is drawn.
  if (session.mode === "STAFF") {
    return (
      <EmptyText
        icon={<ShieldAlert size={24} />}
        hint={`Aap ${session.staffName} (${session.role}) ke account se signed in hain. Naye staff add karna, password reset karna aur module permissions sirf Store Admin (Owner) badal sakte hain.`}
      >
        Staff Credentials & Permissions Admin-Only Hain
      </EmptyText>
    );
  }

  // Built anew whenever it is needed, so link and message follow the current origin and shop name.
  // The record's phoneNumber is passed on under the name phone.
  const shareOf = ({ name, email, phoneNumber: phone }: StaffAccountRecord) =>
    buildStaffLoginShare({ name, email, phone, businessId, businessName, origin }, "WORKSPACE");
  // Answers whether the text reached the clipboard, which the share dialog receives as the result
  // of onCopy. The cards ignore the answer, so a refused copy there shows no toast.
  const copy = async ({ message }: StaffLoginShare, done: string): Promise<boolean> => {
    // The second handler turns a rejected write into false, so a browser that denies clipboard
    // access does not cause an unhandled rejection.
    const isCopied = await navigator.clipboard.writeText(message).then(
      () => true,
      () => false,
    );
    if (isCopied) say.success(done);
    return isCopied;
  };
  const changeStatus = async ({ id, name, status }: StaffAccountRecord) => {
    // The second tap would undo the first.
    restSpot();
    // Fixed before the call, so the request and the toast speak of the same change. ACTIVE becomes
    // SUSPENDED; any other status becomes ACTIVE.
    const isActive = status === "ACTIVE";
    try {
      // Awaited, so the toast for success comes after the engine has accepted the change; a
      // failure goes to the error toast instead.
      await CounterStaffEngine.updateVerifiedStaff(businessId, id, { status: isActive ? "SUSPENDED" : "ACTIVE" });
      say.success(`${name}: ${isActive ? "Account Suspended" : "Account Activated"}`);
    } catch (error) {
      say.error(sentenceOf(error, "Status update failed."));
    }
  };
  const remove = async ({ id, name }: StaffAccountRecord) => {
    try {
      // Needs the id alone; the name is kept for the toast, since the record may be gone from the
      // list by then.
      await CounterStaffEngine.removeVerifiedStaff(businessId, id);
      say.success(`${name} ka staff account remove kar diya gaya hai.`);
    } catch (error) {
      say.error(sentenceOf(error, "Remove failed."));
    }
  };

  return (
    <section className={styles.panel}>
      <PageTitle
        title={`Staff Login IDs, Passwords & Module Access (${businessName})`}
        badge={
          <StateBadge>
            {members.length} / {mostLogins} Staff
          </StateBadge>
        }
        line={
          <>
            Create staff accounts with <b>Email / Mobile ID + Admin-Set Password</b> and choose exact checkboxes for
            which screens & dashboard widgets each staff member can see.
          </>
        }
      >
        <Button
          variant="default"
          leftSection={<RefreshCw size={18} aria-hidden className={isLoading ? styles.turning : undefined} />}
          onClick={refresh}
        >
          Sync
        </Button>
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setLayer({ is: "create" })}>
          Create Staff Account
        </Button>
      </PageTitle>
      {members.length === 0 && (
        <EmptyText
          icon={<Users size={24} />}
          hint={
            <>
              Click <b>+ Create Staff Account</b> to set up Email/Mobile ID, Password, and exact allowed screens for
              each {isRestaurant && "Waiter, Kitchen Chef, "}Cashier, Manager, or Helper.
            </>
          }
        >
          Abhi Koi Staff Account Banaya Nahi Gaya Hai
        </EmptyText>
      )}
      <div className={styles.cards}>
        {members.map((member) => (
          <LoginCard
            key={member.id}
            member={member}
            waUrl={shareOf(member).waUrl}
            onCopy={() => void copy(shareOf(member), `Copied Login Link & Credentials for ${member.name}!`)}
            onEdit={() => setLayer({ is: "edit", member })}
            onPassword={() => setLayer({ is: "password", member })}
            onStatus={() => void changeStatus(member)}
            onRemove={() => void remove(member)}
          />
        ))}
      </div>
      {layer?.is === "create" && (
        <CreateLoginForm
          businessId={businessId}
          onMade={(member) => {
            // The title is optional, so the access level stands in for it in the toast.
            const title = member.staffTitle || member.accessLevel;
            say.success(`${member.name} (${title}) ka Login ID & Password ban gaya hai! Ab WhatsApp par share karein.`);
            // Replaces the create form with the share dialog, using the record just returned and
            // not waiting for the list to show it.
            setLayer({ is: "share", member });
          }}
          onClose={close("create")}
        />
      )}
      {layer?.is === "edit" && (
        <EditLoginForm
          businessId={businessId}
          member={layer.member}
          onSaved={({ name }) => say.success(`${name} ke module permissions update ho gaye.`)}
          onClose={close("edit")}
        />
      )}
      {layer?.is === "password" && (
        <PasswordForm
          businessId={businessId}
          member={layer.member}
          onSaved={(member) => {
            say.success(`${member.name} ka password reset ho gaya! Share on WhatsApp below.`);
            // After a reset the share dialog follows, just as after a new login.
            setLayer({ is: "share", member });
          }}
          onClose={close("password")}
        />
      )}
      {layer?.is === "share" && (
        <ShareLogin
          share={shareOf(layer.member)}
          onCopy={() => copy(shareOf(layer.member), "Copied Login Link & Credentials!")}
          onClose={close("share")}
        />
      )}
    </section>
  );
}

/** A list that cannot be fetched stays as it was last told. */
function useFetchedStaff(businessId: string): [isLoading: boolean, refresh: () => void] {
  const [isLoading, setLoading] = useState(false);
  // Tied to businessId, so the function stays the same between renders. A new function each time
  // would set off the effect below at every render and fetch without end.
  const refresh = useCallback(() => {
    setLoading(true);
    // The failure is swallowed before finally, so isLoading is cleared either way and the list on
    // screen stays.
    void CounterStaffEngine.fetchVerifiedStaff(businessId)
      .catch(() => undefined)
      .finally(() => setLoading(false));
  }, [businessId]);
  // refresh can serve as the effect itself because it returns nothing; a returned promise would be
  // taken for a cleanup function.
  useEffect(refresh, [refresh]);
  return [isLoading, refresh];
}
