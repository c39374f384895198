/** Corrects what a shop and its owner are called, how they are reached and what the owner signs in with. */
import { eq } from "drizzle-orm";
import { storedCategory } from "../../../config/industryRegistry/shopCategories.ts";
import { db, isDatabaseConfigured } from "../../../db/client.ts";
import { tenantMember } from "../../../db/schema.ts";
import { noteNewSecret } from "../../accounts/guessing.ts";
import { normalizeEmailIdentifier, normalizeIndianPhone } from "../../accounts/identifiers.ts";
import { mapIndustryToTenantType } from "../../accounts/provisioning.ts";
import { hashStaffPassword } from "../../accounts/secrets.ts";
import { findShopOwner } from "../../accounts/shopOwner.ts";
import { newContacts } from "../../accounts/signUp.ts";
import { accounts } from "../../accounts/store.ts";
import { type Call, refuse } from "../../http/route.ts";
import { cutText } from "../forms.ts";
import { type ConsoleShop, readShop, toListItem } from "./list.ts";

export async function editShop({ params, body }: Call) {
  if (!isDatabaseConfigured) refuse(503, "DB_UNCONFIGURED", "PostgreSQL database is required.");
  const shop = (await readShop(params.tenantId!)) ?? refuse(404, "NOT_FOUND", "Tenant not found.");
  const owner = findShopOwner(shop.members);
  const changes = readChanges(shop, body);
  const { shopName, ownerName, email, phone, address, category, loginId, newPassword } = changes;

  const login = owner?.user;
  if (login && email && (await accounts().isTaken({ email }, login.id))) {
    refuse(409, "EMAIL_EXISTS", `Another user already uses email ${email}.`);
  }
  if (login && phone && (await accounts().isTaken({ phone }, login.id))) {
    refuse(409, "PHONE_EXISTS", `Another user already uses mobile number ${phone}.`);
  }
  const passwordHash = newPassword ? await hashStaffPassword(newPassword) : undefined;

  await db.transaction(async () => {
    const shopChanges = {
      ...(shopName && { tradeName: shopName }),
      // A company keeps its registered name when only the sign over the door changes.
      ...(shopName && shop.legalName === shop.tradeName && { legalName: shopName }),
      ...(email !== undefined && { email: email || null }),
      ...(phone !== undefined && { phone: phone || null }),
      ...(address !== undefined && { address: address || null }),
      ...(category && { businessCategory: category, industryType: mapIndustryToTenantType(category) }),
    };
    if (Object.keys(shopChanges).length > 0) await accounts().changeTenant(shop.id, shopChanges);
    const loginChanges = {
      ...(ownerName && { fullName: ownerName }),
      ...(login && newContacts(login, email ?? "", phone ?? "")),
      ...(email === "" && { email: null, emailVerifiedAt: null }),
      ...(phone === "" && { phoneNumber: null }),
      ...(passwordHash && { passwordHash }),
    };
    if (login && Object.keys(loginChanges).length > 0) await accounts().changeUser(login.id, loginChanges);
    if (owner && loginId !== undefined) {
      await db
        .update(tenantMember)
        .set({ staffTitle: loginId || null })
        .where(eq(tenantMember.id, owner.id));
    }
  });
  if (login && passwordHash) {
    await accounts().removeSessionsOf(login.id);
    await noteNewSecret({ userId: login.id, tenantId: null });
  }

  const changed = toListItem((await readShop(shop.id))!);
  const { tenantId, city, businessCategory } = changed;
  return {
    tenantId,
    shopName: changed.shopName,
    ownerName: login ? changed.ownerName : changed.shopName,
    email: changed.email,
    phoneNumber: changed.phoneNumber,
    address: changed.address,
    city,
    loginId: changed.loginId,
    passwordUpdated: Boolean(passwordHash),
    businessCategory,
    message: `Saved subscriber profile & credentials for ${changed.shopName}.`,
  };
}

/** The form comes back as the list filled it; only what differs from that was typed. */
function readChanges(shop: ConsoleShop, body: Call["body"]) {
  const shown = toListItem(shop);
  const changed = (field: string, before: string): string | undefined => {
    const given = body[field] === null ? "" : body[field];
    const text = typeof given === "string" || typeof given === "number" ? cutText(given) : undefined;
    return text === before ? undefined : text;
  };
  const shopName = changed("shopName", shown.shopName);
  if (shopName === "") refuse(400, "INVALID_SHOP_NAME", "Shop name cannot be empty.");
  const typedEmail = changed("email", shown.email);
  const email = typedEmail && normalizeEmailIdentifier(typedEmail);
  if (typedEmail && !email) refuse(400, "INVALID_EMAIL", "Please provide a valid email address.");
  const newPassword = changed("newPassword", "");
  if (newPassword && newPassword.length < 4) {
    refuse(400, "INVALID_PASSWORD", "Owner Password must be at least 4 characters long.");
  }
  const phone = changed("phoneNumber", shown.phoneNumber);
  const trade = changed("businessCategory", shown.businessCategory);
  return {
    shopName,
    ownerName: changed("ownerName", shown.ownerName),
    email,
    phone: phone && (normalizeIndianPhone(phone) || phone),
    address: changed("address", shown.address),
    category: trade && storedCategory(trade),
    loginId: changed("loginId", shown.loginId),
    newPassword,
  };
}
