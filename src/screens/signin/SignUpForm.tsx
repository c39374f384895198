import { Button, NativeSelect, PasswordInput, TextInput } from "@mantine/core";
import { useEffect, useState } from "react";
import { DEFAULT_INDUSTRY } from "../../config/industryRegistry/counter.ts";
import { SHOP_CATEGORIES } from "../../config/industryRegistry/shopCategories.ts";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { Note } from "../../ui/page/signIn/Note.tsx";
import styles from "../../ui/page/signIn/SignInPage.module.css";
import type { SignInPrefill } from "../../ui/page/view.ts";
import { getSignupSource } from "../../utils/apiBase.ts";
import { ask, type SignInAnswer } from "./requests.ts";

const blank = { shopName: "", ownerName: "", phoneNumber: "", email: "", city: "" };

interface SignUpFormProps {
  prefill: SignInPrefill | undefined;
  onSignedUp(answer: SignInAnswer): Promise<void>;
}

export function SignUpForm({ prefill, onSignedUp }: SignUpFormProps) {
  const { isBusy, error, save: run } = useSaving();
  const [shop, setShop] = useState(blank);
  const [businessCategory, setCategory] = useState<string>(DEFAULT_INDUSTRY);
  const [password, setPassword] = useState("");

  useEffect(() => {
    const { businessName, ownerName, phone } = prefill ?? {};
    if (prefill?.businessCategory) setCategory(prefill.businessCategory);
    setShop((known) => ({
      ...known,
      shopName: businessName || known.shopName,
      ownerName: ownerName || known.ownerName,
      phoneNumber: phone || known.phoneNumber,
    }));
  }, [prefill]);

  const field = (name: keyof typeof blank) => ({
    value: shop[name],
    onChange: (event: React.ChangeEvent<HTMLInputElement>) => setShop({ ...shop, [name]: event.currentTarget.value }),
    withAsterisk: false,
  });

  const signUp = () =>
    run(async () => {
      const typed = Object.fromEntries(Object.entries(shop).map(([name, text]) => [name, text.trim()]));
      const answer = await ask(
        "/api/auth/signup",
        { ...typed, businessCategory, password, signupSource: getSignupSource() },
        "Unable to create shop account.",
      );
      await onSignedUp(answer);
    });

  return (
    <form
      className={styles.form}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        signUp();
      }}
    >
      <Note tone="error">{error}</Note>
      <TextInput
        label="Shop name"
        required
        autoFocus
        data-autofocus
        autoComplete="organization"
        {...field("shopName")}
      />
      <NativeSelect
        label="What do you sell?"
        description="Screens isi ke hisaab se banti hain; baad mein nahi badlega."
        data={SHOP_CATEGORIES}
        value={businessCategory}
        onChange={(event) => setCategory(event.currentTarget.value)}
      />
      <div className={styles.pair}>
        <TextInput label="Your name" required autoComplete="name" {...field("ownerName")} />
        <TextInput label="City" required autoComplete="address-level2" {...field("city")} />
      </div>
      <TextInput
        label="Email"
        description="Password bhoolne par naya code isi par aata hai."
        required
        type="email"
        autoComplete="email"
        {...field("email")}
      />
      <div className={styles.pair}>
        <TextInput
          label="Mobile number"
          required
          type="tel"
          inputMode="tel"
          autoComplete="tel-national"
          {...field("phoneNumber")}
        />
        <PasswordInput
          label="Password"
          required
          withAsterisk={false}
          autoComplete="new-password"
          placeholder="Min. 6"
          minLength={6}
          value={password}
          onChange={(event) => setPassword(event.currentTarget.value)}
        />
      </div>
      <Button type="submit" size="lg" loading={isBusy}>
        Open my shop
      </Button>
    </form>
  );
}
