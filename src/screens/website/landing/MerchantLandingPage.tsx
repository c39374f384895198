/** The product's own page for shop owners: what it does is shown by the thing itself, in miniature and alive. */
import { Moon, Sun } from "lucide-react";
import { useDeferredValue, useRef, useState } from "react";
import { COMPANY_CONTACT as company } from "../../../config/companyContact.ts";
import type { IndustryType } from "../../../config/industryRegistry/types.ts";
import { INDUSTRY_WORDS } from "../../../config/industryRegistry/words.ts";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { FetchedScreen, fetchScreen } from "../../../ui/kit/layers/FetchedScreen.tsx";
import { BrandLogo } from "../../../ui/page/BrandLogo.tsx";
import { PublisherChip } from "../../../ui/page/PublisherChip.tsx";
import { navigateToPath } from "../../../ui/page/paths.ts";
import { startSignInWith } from "../../../ui/page/signIn/startSignInWith.ts";
import { useTheme } from "../../../ui/page/useTheme.ts";
import type { PageProps, SignInPrefill } from "../../../ui/page/view.ts";
import { firstWords } from "../firstWords.ts";
import { useHead } from "../head.ts";
import { linkTo } from "../links.ts";
import { CounterDemo } from "./CounterDemo.tsx";
import { captureCampaign } from "./campaign.ts";
import { DemoForm } from "./DemoForm.tsx";
import styles from "./Landing.module.css";
import { Showcase } from "./Showcase.tsx";
import { WindowsProgram } from "./WindowsProgram.tsx";

/**
 * Puts the demo counter, the list of shop kinds and the enquiry form around one shared choice of
 * industry, and sends every way into the shop through openMerchantApp. The header asks there for
 * LOGIN; the main button and the form's follow-up ask for SIGNUP.
 */
export default function MerchantLandingPage(props: PageProps["landing"]) {
  // Without a contact handler from outside, the footer's Contact scrolls to the demo form on this
  // same page.
  const { onLaunchMerchantApp, loadSignIn, onNavigateContact = () => scrollTo("demo") } = props;
  useHead(front);
  // The query string is read once, on the first render, so the campaign stays with the enquiry
  // even if the address changes later.
  const [campaign] = useState(() => captureCampaign(window.location.search));
  // Stays undefined until the visitor picks a kind. The counter then shows the used-car shop and
  // DemoForm takes its own default, while no button in the industry list appears pressed.
  const [industry, setIndustry] = useState<IndustryType>();
  // Wraps the counter so that show() can bring it back into view.
  const counter = useRef<HTMLDivElement>(null);
  // What a cheap phone shows first answers at once; the rest is drawn in the pauses after it.
  const isWhole = useDeferredValue(true, false);
  // Goes from closed to coming, and from there to open or failed. Only "coming" blocks another
  // attempt, so after a failure the same button tries again.
  const [signIn, setSignIn] = useState<"closed" | "coming" | "open" | "failed">("closed");

  // Replaced at each opening, so the dialog starts with what belongs to the button that was
  // pressed last.
  const [prefill, setPrefill] = useState<SignInPrefill>();

  /** Whoever is signed in gets to the shop at once; the choice must not wait for a later sign-in. */
  async function openMerchantApp(tab: "LOGIN" | "SIGNUP", typed?: SignInPrefill): Promise<void> {
    // The session check and the fetch both take time; a second press during them would start the
    // whole sequence again.
    if (signIn === "coming") return;
    // What was typed in the form is spread last and wins: with one kind picked on the page and
    // another in the form, the form's kind reaches the sign-in.
    setPrefill({ businessCategory: industry, ...typed });
    setSignIn("coming");
    // A check that fails, for instance because its code could not be fetched, counts as nobody
    // signed in, so the visitor gets to the sign-in and not to an error.
    const isSignedIn = await isAnybodySignedIn().catch(() => false);
    // The tab is handed over before anything opens, for the dialog on this page and for the app's
    // own start alike.
    if (!isSignedIn) startSignInWith(tab);
    // The dialog is passed over when somebody is signed in already, and also when the host has
    // given no loader for it.
    if (isSignedIn || !loadSignIn) return onLaunchMerchantApp();
    // The dialog is mounted only after its code has arrived. If the fetch fails, the page stays
    // usable and shows a message under the main buttons.
    await fetchScreen(loadSignIn).then(
      () => setSignIn("open"),
      () => setSignIn("failed"),
    );
  }
  // For the list of shop kinds, which stands below the counter: without the scroll the visitor
  // would not see what the choice has changed. The counter's own select sets the industry
  // directly, being in view already.
  const show = (next: IndustryType) => {
    setIndustry(next);
    counter.current?.scrollIntoView({ behavior: "smooth", block: "center" });
  };

  // The first render holds only the header and the hero with its counter; the sections below and
  // the footer follow once isWhole turns true.
  return (
    <div className={styles.page}>
      <Header onSignIn={() => openMerchantApp("LOGIN")} />
      <main>
        <section className={styles.hero}>
          <div className={styles.words}>
            <h1>{firstWords.title}</h1>
            <p>{firstWords.line}</p>
            <div className={styles.keys}>
              <MainButton busy={signIn === "coming"} onClick={() => openMerchantApp("SIGNUP")}>
                Nayi dukaan shuru karein
              </MainButton>
              <Key {...toSection("demo")}>Free demo</Key>
            </div>
            {signIn === "failed" && (
              <p className={styles.failed} role="alert">
                Sign-in abhi nahi khul paaya. Internet check karke page dobara kholein.
              </p>
            )}
            <small>
              Browser mein kholein, ya Windows par install karein.{" "}
              <a {...linkTo("/staff-login", navigateToPath)}>Staff sign-in</a>
            </small>
          </div>
          <div ref={counter}>
            <CounterDemo industry={industry ?? "USED_CAR_DEALER_AUTO"} onChange={setIndustry} />
          </div>
        </section>
        {isWhole && (
          <>
            <Showcase />
            <Industries chosen={industry} onChoose={show} />
            <section id="windows" className={styles.plain}>
              <PlainWords />
              <WindowsProgram />
            </section>
            <DemoForm
              campaign={campaign}
              chosen={industry}
              onStart={(typed) => void openMerchantApp("SIGNUP", typed)}
            />
          </>
        )}
      </main>
      {isWhole && <Footer onContact={onNavigateContact} />}
      {signIn === "open" && loadSignIn && (
        <FetchedScreen
          load={loadSignIn}
          isPart
          props={{
            mode: "modal",
            isOpen: true,
            prefill,
            // Back at "closed" the dialog is unmounted, and the buttons can open it afresh.
            onClose: () => setSignIn("closed"),
            // Closes the dialog before handing over, so that it does not remain open above
            // whatever the launch brings.
            onAuthenticated: () => {
              setSignIn("closed");
              onLaunchMerchantApp();
            },
          }}
        />
      )}
    </div>
  );
}

/** Every address that leads to nothing else shows this page. */
const front = {
  title: "Quenvo Rezu",
  description: `${firstWords.line} Quenvo Rezu: dukaan aur restaurant ka billing counter.`,
  canonical: `${window.location.origin}/`,
};

/** Fetched when it is asked: who only looks needs none of the shop's code. */
const isAnybodySignedIn = async () =>
  (await import("../../../utils/authSession.ts")).getEffectiveAuthSession() !== null;

/**
 * The lower sections are drawn a moment after the hero, so an id may not be there yet; the press
 * then does nothing instead of throwing.
 */
const scrollTo = (id: string) => document.getElementById(id)?.scrollIntoView({ behavior: "smooth" });
/**
 * The name must match the id of a section, as "demo" does in DemoForm and "dukaanein" in
 * Industries.
 */
const toSection = (id: string) => linkTo(`#${id}`, () => scrollTo(id));

function Header({ onSignIn }: { onSignIn(): void }) {
  // The theme goes to the logo as well, while isDark picks the icon and hint for the mode that a
  // press would switch to.
  const { theme, isDark, toggleTheme } = useTheme();
  return (
    <header className={styles.header}>
      <BrandLogo variant="compact" theme={theme} size={32} />
      <nav aria-label="Is page par">
        <a {...toSection("din")}>Dukaan ka din</a>
        <a {...toSection("dukaanein")}>Aapki dukaan</a>
        <a {...toSection("windows")}>Windows</a>
        <a {...toSection("demo")}>Demo</a>
      </nav>
      <Key
        tone="tool"
        label="Toggle Theme"
        hint={isDark ? "Switch to Light Mode" : "Switch to Dark Mode"}
        onClick={toggleTheme}
      >
        {isDark ? <Sun size={20} aria-hidden /> : <Moon size={20} aria-hidden />}
      </Key>
      <Key onClick={onSignIn}>Dukan Login</Key>
    </header>
  );
}

/**
 * Keeps no choice of its own: a press goes up to the page, which passes the new kind back as
 * chosen and to the counter and the form as well.
 */
function Industries({ chosen, onChoose }: { chosen: IndustryType | undefined; onChoose(next: IndustryType): void }) {
  return (
    <section id="dukaanein" className={styles.section}>
      <header>
        <h2>Aapki dukaan, aapke shabd</h2>
        <p>Kirana mein packet aur kilo, medical mein batch aur expiry, jewellery mein vazan. Apni dukaan chunein.</p>
      </header>
      <div className={styles.industries}>
        {Object.values(INDUSTRY_WORDS).map(({ id, name, itemSingular }) => (
          <button key={id} type="button" aria-pressed={id === chosen} onClick={() => onChoose(id)}>
            <b>{name}</b>
            <small>{itemSingular}</small>
          </button>
        ))}
      </div>
    </section>
  );
}

/**
 * Stands beside the Windows program in the section with the id "windows", so the header's Windows
 * link leads to these words too.
 */
const PlainWords = () => (
  <div>
    <h2>Saaf baat</h2>
    <dl>
      <dt>Network ke bina</dt>
      <dd>Bill, udhaar, galla aur print chalte hain. WhatsApp ke liye network chahiye.</dd>
      <dt>Hisaab kahan rehta hai</dt>
      <dd>Jis device ne bill banaya, usi par. Doosre par le jana ho to backup se.</dd>
      <dt>Restaurant mein</dt>
      <dd>Waiter ke phone, kitchen aur counter ek hi table dekhte hain.</dd>
    </dl>
  </div>
);

function Footer({ onContact }: { onContact(): void }) {
  // Blank details fall out before joining, so a phone number without an email leaves no stray dot.
  // With neither, the text is empty and the line break is left out along with it.
  const contacts = [company.primaryPhoneDisplay, company.primaryEmail].filter(Boolean).join(" · ");
  return (
    <footer className={styles.footer}>
      <PublisherChip />
      <p>
        {[company.legalName, company.address].filter(Boolean).join(", ")}
        {contacts && (
          <>
            <br />
            {contacts}
          </>
        )}
      </p>
      <nav aria-label="Legal">
        <Key tone="link" onClick={onContact}>
          Contact
        </Key>
        <a {...linkTo("/terms", navigateToPath)}>Terms & Conditions</a>
        <a {...linkTo("/privacy", navigateToPath)}>Privacy Policy</a>
        <a {...linkTo("/refund-policy", navigateToPath)}>Refund Policy</a>
      </nav>
    </footer>
  );
}
