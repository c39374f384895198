/** Shown once after a first sign-in by Google or code, until the shop has a name, a contact and a trade. */
import { Button, NativeSelect, TextInput } from "@mantine/core";
import { useState } from "react";
import { DEFAULT_INDUSTRY, resolveIndustryType } from "../../config/industryRegistry/counter.ts";
import { SHOP_CATEGORIES, storedCategory } from "../../config/industryRegistry/shopCategories.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { Note } from "../../ui/page/signIn/Note.tsx";
import styles from "../../ui/page/signIn/SignInPage.module.css";
import { SignInPage } from "../../ui/page/signIn/SignInPage.tsx";
import { signOut } from "../../ui/page/signOut.ts";
import type { PageProps } from "../../ui/page/view.ts";
import { type AuthSession, getSignupSource, storeAuthSession } from "../../utils/apiBase.ts";
import { openBlankBooks } from "./openBlankBooks.ts";
import { ask } from "./requests.ts";
import { startWithPassword } from "./startChoices.ts";

export default function ShopSetupScreen({ authSession, onCompleted, onSwitchToLogin }: PageProps["shop-setup"]) {
  const { isBusy, error, save: run } = useSaving();
  const [form, setForm] = useState(() => knownDetails(authSession));
  const field = (name: keyof typeof form) => ({
    value: form[name],
    onChange: (event: React.ChangeEvent<HTMLInputElement>) => setForm({ ...form, [name]: event.currentTarget.value }),
    required: true,
    withAsterisk: false,
  });

  const save = () =>
    run(async () => {
      const typed = Object.fromEntries(Object.entries(form).map(([name, text]) => [name, text.trim()]));
      const answer = await ask(
        "/api/auth/complete-onboarding",
        { ...typed, signupSource: getSignupSource() },
        "Unable to save shop setup.",
      );
      const session: AuthSession = {
        token: answer.token || authSession.token,
        expiresAt: answer.expiresAt || authSession.expiresAt,
        isNewUser: false,
        user: answer.user,
        tenant: answer.tenant,
      };
      if (session.tenant.id) await openBlankBooks(session.tenant.id);
      storeAuthSession(session);
      onCompleted(session);
    });

  const switchToLogin = () => {
    startWithPassword();
    signOut();
    onSwitchToLogin();
  };

  return (
    <SignInPage wide back={{ label: "Sign in with another account", onClick: switchToLogin }}>
      <div>
        <StateBadge tone="yellow">Category baad mein nahi badlegi</StateBadge>
        <h1 className={styles.heading}>Apni Dukan Setup Karein</h1>
        <p className={styles.lead}>
          Sirf 30 seconds mein apna GST billing, Khata aur inventory profile activate karein.
        </p>
      </div>
      <form
        className={styles.form}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          save();
        }}
      >
        <Note tone="error">{error}</Note>
        <TextInput label="1. Full Name *" autoFocus autoComplete="name" {...field("fullName")} />
        <div className={styles.pair}>
          <TextInput
            label="2. Mobile Number *"
            type="tel"
            inputMode="tel"
            autoComplete="tel-national"
            leftSection={<span>+91</span>}
            leftSectionWidth={48}
            {...field("phoneNumber")}
          />
          <TextInput
            label="3. Gmail Address *"
            description="Sign-in ke code isi par aate hain."
            inputWrapperOrder={["label", "input", "description", "error"]}
            type="email"
            autoComplete="email"
            {...field("email")}
          />
        </div>
        <TextInput label="4. Shop / Business Name *" autoComplete="organization" {...field("shopName")} />
        <NativeSelect
          label="5. Business Category *"
          data={SHOP_CATEGORIES}
          value={form.businessCategory}
          onChange={(event) => setForm({ ...form, businessCategory: event.currentTarget.value })}
        />
        <Button type="submit" size="lg" loading={isBusy}>
          Dukan shuru karein
        </Button>
      </form>
      <button type="button" className={styles.link} onClick={switchToLogin}>
        Account pehle se hai? Sign in karein
      </button>
      <p className={styles.foot}>
        {resolveIndustryType(form.businessCategory) === "RESTAURANT_CAFE_KESTRAVA"
          ? "Saved securely in PostgreSQL · Zero data loss on Web & Desktop .exe"
          : "Bills aur khata isi device par rehte hain. Backup lein."}
      </p>
    </SignInPage>
  );
}

/** What the sign-in told us, less the names that the server fills in while nobody has given any. */
function knownDetails({ user, tenant }: AuthSession) {
  const fullName = user.fullName || user.name || "";
  const shopName = tenant.tradeName || tenant.legalName || "";
  const trade = storedCategory(tenant.businessCategory ?? "");
  return {
    fullName: fullName.startsWith("Merchant ") || fullName === "Dukan Owner" ? "" : fullName,
    phoneNumber: (user.phoneNumber || tenant.phone || "").replace(/^\+91\s*/, ""),
    email: user.email || tenant.email || "",
    shopName: shopName === "My Quenvo" || shopName.endsWith("'s Dukan") ? "" : shopName,
    businessCategory: SHOP_CATEGORIES.some(({ value }) => value === trade) ? trade : DEFAULT_INDUSTRY,
  };
}
