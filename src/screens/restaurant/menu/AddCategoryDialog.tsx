import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";

interface AddCategoryDialogProps {
  businessId: string;
  onAdded(name: string): void;
  onClose(): void;
}

export function AddCategoryDialog({ businessId, onAdded, onClose }: AddCategoryDialogProps) {
  const sayWhenSaved = useSavedToast(3500, "pos");
  const [name, setName] = useState("");
  const submit = (event: FormEvent) => {
    event.preventDefault();
    const typed = name.trim();
    if (!typed) return;
    const categories = RestaurantOmniEngine.addCategory(businessId, typed);
    // A category that was there keeps the way it is written.
    onAdded(categories.find((known) => known.toLowerCase() === typed.toLowerCase()) ?? typed);
    void sayWhenSaved(`Added custom category "${typed}"!`);
    onClose();
  };
  return (
    <Dialog title="Add Category" width={420} onClose={onClose}>
      <form className={formStyles.form} onSubmit={submit}>
        <TextInput
          label="Category name"
          data-autofocus
          value={name}
          onChange={(event) => setName(event.currentTarget.value)}
        />
        <Button type="submit" size="lg" disabled={!name.trim()}>
          Add Category
        </Button>
      </form>
    </Dialog>
  );
}
