import { Button, TextInput } from "@mantine/core";
import { CircleCheck, Clock, Globe } from "lucide-react";
import { type FormEvent, useState } from "react";
import {
  type CustomDomain,
  DOMAINS_UPDATED_EVENT,
  domainsFor,
  CustomDomainRegistry as registry,
} from "../../engines/domains/index.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { Refusal } from "../../ui/kit/fields/Refusal.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { actor, tenantOf } from "./branding.ts";
import styles from "./domains.module.css";

export function Domains({ businessId }: { businessId: string }) {
  const domains = useStore(() => registry.getDomainsForBusiness(businessId), DOMAINS_UPDATED_EVENT);
  const [typed, setTyped] = useState("");
  const [error, setError] = useState<string>();
  const say = useToast(6000);
  const add = (event: FormEvent) => {
    event.preventDefault();
    if (!typed.trim()) return;
    try {
      registry.registerDomain({ domain: typed, canonicalTenantId: tenantOf(businessId), businessId, actorId: actor });
      say.success(`Domain "${typed}" registered! Please configure the DNS TXT record below.`);
      setTyped("");
    } catch (failure) {
      setError(`Error registering domain: ${sentenceOf(failure)}`);
    }
  };
  return (
    <section className={styles.part}>
      <PageTitle section title="Custom Domains" />
      <form className={styles.add} onSubmit={add} noValidate>
        <TextInput
          aria-label="Domain"
          placeholder="billing.aapkidukaan.in, aapkidukaan.in"
          autoCapitalize="none"
          spellCheck={false}
          value={typed}
          error={error}
          onChange={(event) => {
            setTyped(event.currentTarget.value);
            setError(undefined);
          }}
        />
        <Button type="submit">Add Domain</Button>
      </form>
      {domains.length === 0 && (
        <EmptyText icon={<Globe size={24} />} hint="Apni website ka naam likhein, jaise billing.aapkidukaan.in">
          Abhi koi domain nahi hai
        </EmptyText>
      )}
      {domains.map((record) => (
        <DomainCard key={record.id} record={record} />
      ))}
      <p className={styles.note}>
        Yahan domain sirf likha aur DNS mein jaancha jaata hai. Certificate aur is address par page abhi koi nahi deta.
        {!domainsFor(businessId).customTarget && " Platform ka CNAME target bhi abhi set nahi hai."}
      </p>
    </section>
  );
}

function DomainCard({ record }: { record: CustomDomain }) {
  const { id, domain, verificationStatus, sslStatus, cnameTarget, txtVerificationToken } = record;
  const { isBusy, error, save } = useSaving();
  const say = useToast(6000);
  const isActive = verificationStatus === "ACTIVE";
  const verify = async () => {
    try {
      await registry.verifyDomain(id, actor);
      say.success("DNS challenge verified successfully! SSL certificate issued.");
    } catch (failure) {
      return `Verification failed: ${sentenceOf(failure)}`;
    }
  };
  return (
    <article className={styles.card} aria-label={domain}>
      <header>
        <h3>{domain}</h3>
        <StateBadge tone={isActive ? "green" : "yellow"}>
          {isActive ? <CircleCheck size={14} aria-hidden /> : <Clock size={14} aria-hidden />} {verificationStatus}
        </StateBadge>
      </header>
      <p className={styles.facts}>
        <span>SSL: {sslStatus}</span> <span>CNAME Target: {cnameTarget || "–"}</span>
      </p>
      {!isActive && (
        <>
          <div className={styles.steps}>
            <p>{"// DNS Configuration Required:"}</p>
            <p>
              1. Add TXT Record: <b>@</b> with value <code>{txtVerificationToken}</code>
            </p>
            <p>
              2. Add CNAME Record: <b>{domain.split(".")[0]}</b> pointing to <code>{cnameTarget || "–"}</code>
            </p>
          </div>
          <Refusal>{error}</Refusal>
          <Button variant="default" loading={isBusy} onClick={() => void save(verify)}>
            Verify DNS Challenge
          </Button>
        </>
      )}
    </article>
  );
}
