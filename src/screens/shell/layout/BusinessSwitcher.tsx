/** Moves a signed-in person to another of his shops, once the server has agreed. */

import { Button } from "@mantine/core";
import { Check, Plus } from "lucide-react";
import { useState } from "react";
import { Refused, sentenceOf } from "../../../shared/refused.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { type AuthSession, storeNextSession } from "../../../utils/apiBase.ts";
import { callServer } from "../../../utils/callServer.ts";
import { type BusinessMembership, listBusinessMemberships } from "../../../utils/onboardingEngine/index.ts";
import type { Shell } from "../useShell.ts";
import styles from "./BusinessSwitcher.module.css";

export default function BusinessSwitcher({ shell, onClose }: { shell: Shell; onClose(): void }) {
  const { businessId, session } = shell;
  const [runningId, setRunningId] = useState<string>();
  const [error, setError] = useState<string>();
  const shops = session ? membershipsOf(session, shell) : listBusinessMemberships(businessId);

  const select = async (id: string) => {
    if (id === businessId) return onClose();
    if (runningId) return;
    setRunningId(id);
    setError(undefined);
    try {
      const next = await askServer(id);
      if (next) storeNextSession(next);
      else shell.switchBusiness(id);
      onClose();
    } catch (failure) {
      setError(sentenceOf(failure));
    } finally {
      setRunningId(undefined);
    }
  };

  return (
    <Dialog
      title="Switch Store / Business Context"
      subtitle="Server-authorized active organization switcher"
      error={error}
      onClose={onClose}
      flush
      footer={
        <div className={styles.foot}>
          <span>Need to register a new store?</span>
          <Button
            variant="default"
            leftSection={<Plus size={18} aria-hidden />}
            onClick={() => {
              onClose();
              shell.openView("onboarding-wizard", { isNewBusiness: true });
            }}
          >
            Add New Business
          </Button>
        </div>
      }
    >
      <p className={styles.count}>
        <span>Strictly Isolated Multi-Tenant Storage</span>
        <span>{shops.length} Authorized Stores</span>
      </p>
      <ul>
        {shops.map((shop) => (
          <li key={shop.businessId}>
            <button
              type="button"
              className={styles.shop}
              aria-current={shop.businessId === businessId ? "true" : undefined}
              onClick={() => void select(shop.businessId)}
            >
              <span className={styles.logo}>
                {shop.logoUrl ? <img src={shop.logoUrl} alt="" /> : shop.businessName.charAt(0)}
              </span>
              <span className={styles.words}>
                <strong>
                  {shop.businessName} {shop.businessId === businessId && <StateBadge tone="green">ACTIVE</StateBadge>}
                </strong>
                <span>{shop.legalName}</span>
                <small>ID: {shop.businessId}</small>
              </span>
              {shop.businessId === businessId ? (
                <Check size={20} aria-label="Active" />
              ) : (
                <span className={styles.action}>{runningId === shop.businessId ? "Switching..." : "Select"}</span>
              )}
            </button>
          </li>
        ))}
      </ul>
    </Dialog>
  );
}

/** The server's own list; where its answer brings none, the open shop alone, since no other would be let in. */
function membershipsOf(session: AuthSession, { shop, person }: Shell): readonly BusinessMembership[] {
  if (Array.isArray(session.memberships) && session.memberships.length > 0) return session.memberships;
  return [
    {
      businessId: shop.businessId,
      businessName: shop.businessName,
      legalName: shop.legalBusinessName,
      businessCategory: shop.businessCategory,
      role: person.isPrimaryOwner ? "OWNER" : "ADMIN",
      status: "ACTIVE",
      logoUrl: shop.logoUrl,
      isCurrent: true,
    },
  ];
}

/** The session for the chosen shop; nothing when the server agreed without giving one. */
async function askServer(targetBusinessId: string): Promise<AuthSession | undefined> {
  const answer = await callServer<{ session?: AuthSession }>("/api/v1/client/switch-business", {
    body: { targetBusinessId },
    refused: "Failed to switch business tenant.",
  });
  if (answer.httpStatus >= 400) {
    throw new Refused("INVALID", "Server membership verification failed. Unauthorized access denied.");
  }
  if (!answer.success) throw new Refused("INVALID", answer.message);
  if (!answer.session?.token || !answer.session.user || !answer.session.tenant) return undefined;
  const { success: _, ...session } = answer.session;
  return session;
}
