import styles from "./SignInPage.module.css";

/** What the server said, or what went wrong; nothing to say, nothing drawn. */
export function Note({ tone, children }: { tone: "error" | "info"; children?: string }) {
  if (!children) return null;
  return (
    <p className={styles.note} data-tone={tone} role={tone === "error" ? "alert" : "status"}>
      {children}
    </p>
  );
}
