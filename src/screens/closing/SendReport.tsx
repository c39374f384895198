import { Button, TextInput } from "@mantine/core";
import { type ReactNode, useState } from "react";
import styles from "./Closing.module.css";

interface SendReportProps {
  email: string | undefined;
  phone: string | undefined;
  isBusy: boolean;
  onSend(email: string, phone: string): void;
  /** What became of it. */
  children?: ReactNode;
}

/** Sends the day now; the night's own sending goes by the shop's settings and not by these fields. */
export function SendReport({ email = "", phone = "", isBusy, onSend, children }: SendReportProps) {
  const [to, setTo] = useState({ email, phone });
  return (
    <section className={styles.send} aria-label="Send" data-screen-only="">
      <TextInput
        type="email"
        label="Owner Email"
        placeholder="owner@example.in"
        value={to.email}
        onChange={(event) => setTo({ ...to, email: event.currentTarget.value })}
      />
      <TextInput
        type="tel"
        label="Owner WhatsApp"
        placeholder="+91 98260 00000"
        value={to.phone}
        onChange={(event) => setTo({ ...to, phone: event.currentTarget.value })}
      />
      <Button variant="default" disabled={isBusy} onClick={() => onSend(to.email, to.phone)}>
        {isBusy ? "Settling & Sending..." : "Run Midnight Settlement & Send Now"}
      </Button>
      {children}
    </section>
  );
}
