/*
 * Lets the operator correct a shop's details and sign-in and, if wished, send them to the owner on
 * WhatsApp. The form is filled from the shop in the list, and known keeps those first values so
 * that a save sends only the fields that differ. After a save the lists are told by an event. With
 * the switch on, the server's answer becomes the new baseline and the content of the message, and
 * the save handler then tries to open the chat.
 */
import { Button, PasswordInput, Select, TextInput } from "@mantine/core";
import { useState } from "react";
import { SHOP_CATEGORIES } from "../../../config/industryRegistry/shopCategories.ts";
import { raiseEvent } from "../../../shared/events.ts";
import { whatsAppChatLink } from "../../../shared/phones.ts";
import { openChat } from "../../../ui/bills/useWhatsApp.ts";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog, keepOpen } from "../../../ui/kit/layers/FormDialog.tsx";
import { PRODUCTION_API_ORIGIN } from "../../../utils/apiBase.ts";
import { adminRequest } from "../adminRequest.ts";
import {
  credentialsMessage,
  drawPassword,
  hasDigits,
  SHOPS_CHANGED_EVENT,
  type ShopItem,
  tradeOf,
} from "./shopList.ts";

/** What the form shows of a shop, and the server's answer says of it anew. */
interface Details {
  shopName: string;
  ownerName: string;
  email: string;
  phoneNumber: string;
  address: string;
  loginId: string;
  businessCategory: string;
}

/**
 * Without a PRODUCTION_API_ORIGIN the origin of the page that is open now is used.
 */
const signInAddress = () => `${PRODUCTION_API_ORIGIN || location.origin}/app`;

/** What a shop is called and how its owner signs in; the new details can go to the owner at once. */
export function EditShop({ shop, onClose }: { shop: ShopItem; onClose(): void }) {
  const { label } = tradeOf(shop);
  const [isShown, show] = useState(false);
  // Holds the fallbacks as well, so a value filled in for show is not taken for an edit: with no
  // address and the city "Pune", the field shows "Pune", equals known.address and is not sent
  // until it is changed.
  const [known, setKnown] = useState<Details>({
    shopName: shop.shopName,
    ownerName: shop.ownerName,
    email: shop.email,
    phoneNumber: shop.phoneNumber,
    address: shop.address || shop.city,
    loginId: shop.loginId || shop.email || shop.phoneNumber || shop.slug,
    businessCategory: label,
  });
  const form = useForm({ ...known, newPassword: "", isSent: false }, ({ shopName }) => ({
    shopName: !shopName.trim() && "Shop / Restaurant Name is required.",
  }));
  // The shop's own label is added so that the Select can show a category missing from the list;
  // the Set drops it when it is there already.
  const categories = [...new Set([...SHOP_CATEGORIES.map((category) => category.label), label])];

  return (
    <FormDialog
      title="Edit Details & Credentials"
      subtitle={shop.shopName}
      form={form}
      columns={2}
      saveLabel={form.values.isSent ? "Save & Send on WhatsApp" : "Save Changes"}
      onSave={async ({ isSent, newPassword, ...details }) => {
        // Only spaces count as no new password, and newPassword then stays out of the request.
        const password = newPassword.trim();
        // Only what was typed: the rest may have been corrected elsewhere since the list was read.
        const typed = Object.entries(details).filter(([field, text]) => text !== known[field as keyof Details]);
        const answer = await adminRequest<Details & { message?: string }>(`/trial-leads/${shop.tenantId}`, {
          method: "PATCH",
          body: { ...Object.fromEntries(typed), ...(password && { newPassword: password }) },
          refused: "Failed to update subscriber & credentials",
        });
        if (!answer.success) return answer;
        showToast(`✓ ${answer.message || `Saved changes for ${details.shopName}`}`, "success");
        // Raised before the message is dealt with, so the lists are told even when the chat does
        // not open.
        raiseEvent(SHOPS_CHANGED_EVENT);
        if (!isSent) return undefined;
        const { shopName, ownerName, email, phoneNumber, address, loginId, businessCategory } = answer;
        const saved = { shopName, ownerName, email, phoneNumber, address, loginId, businessCategory };
        // Moves the baseline to what is stored now, so another save sends only the details typed
        // since.
        setKnown(saved);
        form.set(saved);
        const phone = phoneNumber || details.phoneNumber;
        const text = credentialsMessage({ ...saved, newPassword: password }, signInAddress());
        // A phone without digits skips the chat. When the chat does not open, the save still
        // stands, and the returned text asks for another tap, which runs this handler again.
        if (hasDigits(phone) && !openChat(whatsAppChatLink(phone, text))) {
          return "Saved. WhatsApp nahi khula: ek baar aur dabayein.";
        }
        return keepOpen;
      }}
      onClose={onClose}
    >
      <TextInput label="Shop / Restaurant Name" data-autofocus {...form.field("shopName")} />
      <TextInput label="Owner Name" {...form.field("ownerName")} />
      <TextInput label="Email" type="email" {...form.field("email")} />
      <TextInput label="Mobile" type="tel" {...form.field("phoneNumber")} />
      <TextInput label="Address" data-wide {...form.field("address")} />
      <Select label="Category" data={categories} allowDeselect={false} {...form.field("businessCategory")} />
      <TextInput label="Login ID / Username" {...form.field("loginId")} />
      <PasswordInput
        label="New Password"
        description="Empty keeps the present one."
        autoComplete="new-password"
        visible={isShown}
        onVisibilityChange={show}
        {...form.field("newPassword")}
      />
      <Button
        variant="default"
        style={{ alignSelf: "end" }}
        onClick={() => {
          form.set({ newPassword: drawPassword() });
          // The drawn password is only put into the field and goes out with the next save; it is
          // made visible so that the operator can read what was drawn.
          show(true);
        }}
      >
        Generate a password
      </Button>
      <div data-wide>
        <SwitchField label="Send the login details to the owner on WhatsApp" {...form.tick("isSent")} />
      </div>
    </FormDialog>
  );
}
