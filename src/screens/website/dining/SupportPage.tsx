/** Where to turn: first what solves itself, then people, then the officer whom the law provides. */
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { PageHead, type SitePageProps } from "./PageHead.tsx";
import styles from "./Pages.module.css";

interface SupportPageProps extends SitePageProps {
  onLaunchPrivacyCenter?: (() => void) | undefined;
}

export function SupportPage({ onNavigate, onLaunchPrivacyCenter }: SupportPageProps) {
  const desks = [
    {
      title: "An order went wrong",
      text: "Open a ticket with the order's number. The desk answers there, and you can add to it or open it again.",
      label: "Open a ticket",
      open: onLaunchPrivacyCenter ?? (() => onNavigate("contact")),
    },
    {
      title: "A refund or a cancellation",
      text: "The refund policy says what comes back to you and when. Ask the restaurant first: it can cancel before the kitchen begins.",
      label: "Read the refund policy",
      open: () => onNavigate("legal"),
    },
    {
      title: "Your data",
      text: "See what is kept about you, take a copy with you, correct it or have it deleted.",
      label: "Open the privacy centre",
      open: onLaunchPrivacyCenter ?? (() => onNavigate("contact")),
    },
    {
      title: "Nobody has helped so far",
      text: "The grievance officer acknowledges a complaint within 48 hours and settles it within 15 days.",
      label: "Find the grievance officer",
      open: () => onNavigate("contact"),
    },
  ];
  return (
    <>
      <PageHead label="Customer support" title="What can we help with?">
        Tickets, requests about your data and formal complaints each have their own desk.
      </PageHead>
      <ul className={styles.cards}>
        {desks.map(({ title, text, label, open }) => (
          <li key={title}>
            <h2>{title}</h2>
            <p>{text}</p>
            <div className={styles.keys}>
              <Key onClick={open}>{label}</Key>
            </div>
          </li>
        ))}
      </ul>
      <div className={styles.next}>
        <MainButton onClick={() => onNavigate("contact")}>Write to us</MainButton>
      </div>
    </>
  );
}
