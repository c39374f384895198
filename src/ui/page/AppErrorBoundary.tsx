/*
 * Catches errors thrown while the children draw and shows a recovery card until one of its two
 * buttons is pressed. React first turns the error into state, which swaps the children for the
 * card, and then reports it for logging. Both buttons reset that state; one reloads the page, the
 * other hands over to the caller or goes to the site's root.
 */
import { CircleAlert, Home, RotateCw } from "lucide-react";
import { Component, type ErrorInfo, type ReactNode } from "react";
import styles from "./AppErrorBoundary.module.css";

interface AppErrorBoundaryProps {
  /** Names the area that this boundary guards. */
  contextLabel?: string;
  /** Where "home" is; without it the site's root. */
  onBackHome?(): void;
  children: ReactNode;
}

interface AppErrorBoundaryState {
  hasError: boolean;
  errorMessage: string;
}

/**
 * Both the starting state and what the buttons return to.
 */
const whole: AppErrorBoundaryState = { hasError: false, errorMessage: "" };

/** Puts a recovery card in place of an area that fails to draw; its neighbours stay. */
export class AppErrorBoundary extends Component<AppErrorBoundaryProps, AppErrorBoundaryState> {
  override state = whole;

  /**
   * Anything can be thrown, so a string is shown as it is, while other values and empty messages
   * get the fallback sentence.
   */
  static getDerivedStateFromError(error: unknown): AppErrorBoundaryState {
    const message = error instanceof Error ? error.message : typeof error === "string" ? error : "";
    return { hasError: true, errorMessage: message || "Unexpected rendering error occurred." };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    console.error("AppErrorBoundary caught error:", error, info.componentStack);
  }

  /**
   * An arrow property, so that `this` still holds when the button calls it.
   */
  handleReload = (): void => {
    this.setState(whole);
    window.location.reload();
  };

  /**
   * React batches the reset within the click, so onBackHome runs before the children are drawn
   * again and can first remove what failed. If they throw once more, the card comes back.
   */
  handleBackHome = (): void => {
    this.setState(whole);
    if (this.props.onBackHome) this.props.onBackHome();
    else window.location.assign("/");
  };

  override render(): ReactNode {
    // The failed children are unmounted while the card stands, so they start afterwards with fresh
    // state.
    if (!this.state.hasError) return this.props.children;
    return (
      <div className={styles.ground}>
        <section className={styles.card} role="alert">
          <span className={styles.icon}>
            <CircleAlert size={24} aria-hidden />
          </span>
          <p className={styles.label}>{this.props.contextLabel || "Quenvo Recovery"}</p>
          <h1 className={styles.title}>Display Recover Ho Raha Hai</h1>
          <p>
            Temporary state mismatch ke karan yeh screen ruk gayi thi. Aap safely app reload kar sakte hain; aapka data
            surakshit hai.
          </p>
          {this.state.errorMessage && <pre className={styles.message}>{this.state.errorMessage}</pre>}
          <div className={styles.actions}>
            <button type="button" className={styles.reload} onClick={this.handleReload}>
              <RotateCw size={18} aria-hidden />
              Reload App
            </button>
            <button type="button" className={styles.home} onClick={this.handleBackHome}>
              <Home size={18} aria-hidden />
              Back to Home
            </button>
          </div>
        </section>
      </div>
    );
  }
}
