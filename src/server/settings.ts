/**
 * Everything the server takes from its environment, read afresh at every use.
 * Secrets have no built-in value: what needs a missing one refuses its work.
 */

const read = (name: string): string => process.env[name]?.trim() ?? "";
const firstOf = (...names: string[]): string => names.map(read).find((value) => value !== "") ?? "";
const listIn = (name: string): string[] =>
  read(name)
    .split(",")
    .map((each) => each.trim())
    .filter(Boolean);

/** Secrets that only this server needs to know; a first start may draw them at random and must keep them. */
export const secretsToDraw = ["OTP_SECRET", "VORNAXA_MASTER_SECRET", "MOCK_PAYMENT_SECRET"] as const;

export const settings = {
  get databaseUrl() {
    return read("DATABASE_URL");
  },
  /** The one foreign origin that may call this server from a browser, such as `https://app.example.in`. */
  get webOrigin() {
    return read("WEB_ORIGIN");
  },
  /** Addresses and networks of reverse proxies whose `x-forwarded-for` is believed. */
  get trustedProxies() {
    return listIn("TRUSTED_PROXIES");
  },
  /** Receipt printers outside private networks that shops may print on: addresses or names. */
  get printerHosts() {
    return listIn("PRINTER_HOSTS").map((host) => host.toLowerCase());
  },

  /** Who is asked for the DNS records of shops' domains, such as `192.0.2.1` or `127.0.0.1:5353`; the system's own otherwise. */
  get dnsServers() {
    return listIn("DNS_SERVERS");
  },

  /** Where counters find `latest.yml` and the installer: the public address of this server's downloads. */
  get downloadsBaseUrl() {
    const address =
      read("UPDATE_FEED_BASE_URL") || `${read("VITE_PRODUCTION_API_ORIGIN").replace(/\/+$/, "")}/downloads`;
    return address.replace(/\/+$/, "");
  },
  /** Where uploaded releases are kept. */
  get downloadsFolder() {
    return read("DOWNLOADS_FOLDER") || "downloads";
  },

  get googleClientId() {
    return firstOf("GOOGLE_CLIENT_ID", "VITE_GOOGLE_CLIENT_ID");
  },
  /** Where Google ID tokens are checked. */
  get googleTokenInfoUrl() {
    return read("GOOGLE_TOKENINFO_URL") || "https://oauth2.googleapis.com/tokeninfo";
  },
  get isSmsGatewayConfigured() {
    return Boolean((read("MSG91_AUTH_KEY") && read("MSG91_TEMPLATE_ID")) || read("FAST2SMS_API_KEY"));
  },

  /** Goes into the hash of every one-time code; it must stay the same while codes are pending. */
  get otpSecret() {
    return firstOf("OTP_SECRET", "VORNAXA_MASTER_SECRET");
  },
  get masterSecret() {
    return read("VORNAXA_MASTER_SECRET");
  },
  get deploySecret() {
    return read("ADMIN_DEPLOY_SECRET");
  },
  get superAdminEmail() {
    return read("SUPER_ADMIN_EMAIL").toLowerCase();
  },
  get adminRecoveryEmail() {
    return read("ADMIN_RECOVERY_EMAIL").toLowerCase();
  },
  get superAdminPhone() {
    return read("SUPER_ADMIN_PHONE");
  },
  get superAdminPin() {
    return read("SUPER_ADMIN_PIN");
  },

  /** Where shops reach the platform's people; part of every notice. */
  get supportPhone() {
    return read("SUPPORT_PHONE");
  },

  get smtp() {
    return {
      host: read("SMTP_HOST"),
      port: read("SMTP_PORT"),
      secure: read("SMTP_SECURE").toLowerCase(),
      user: read("SMTP_USER"),
      password: firstOf("SMTP_PASS", "SMTP_PASSWORD"),
      from: firstOf("SMTP_FROM", "EMAIL_FROM"),
    };
  },
  get mailApi() {
    return {
      url: read("RESEND_API_URL") || "https://api.resend.com/emails",
      key: read("RESEND_API_KEY"),
      from: firstOf("RESEND_FROM_EMAIL", "SMTP_FROM") || "Quenvo <no-reply@quenvo.example>",
    };
  },

  /** Online payments; the key id is public, the other two never leave the server. */
  get razorpay() {
    return {
      apiUrl: read("RAZORPAY_API_URL") || "https://api.razorpay.com",
      keyId: read("RAZORPAY_KEY_ID"),
      keySecret: read("RAZORPAY_KEY_SECRET"),
      webhookSecret: read("RAZORPAY_WEBHOOK_SECRET"),
      mockSecret: read("MOCK_PAYMENT_SECRET"),
    };
  },

  get geminiApiKey() {
    return read("GEMINI_API_KEY");
  },
  /** Where the model answers. */
  get geminiApiUrl() {
    return read("GEMINI_API_URL") || "https://generativelanguage.googleapis.com";
  },
  /** Where the shops' reviews are read. */
  get googlePlacesUrl() {
    return read("GOOGLE_PLACES_API_URL") || "https://maps.googleapis.com";
  },
  get googlePlacesApiKey() {
    return read("GOOGLE_PLACES_API_KEY");
  },
  /** WhatsApp Business; without a token its messages are only written down. */
  get whatsAppCloudApi() {
    return {
      url: read("WHATSAPP_GRAPH_API_URL") || "https://graph.facebook.com",
      accessToken: read("WHATSAPP_ACCESS_TOKEN"),
      phoneNumberId: read("WHATSAPP_PHONE_NUMBER_ID"),
    };
  },
  get metaWebhookVerifyToken() {
    return read("META_WEBHOOK_VERIFY_TOKEN");
  },
  get metaAppSecret() {
    return read("META_APP_SECRET");
  },
};
