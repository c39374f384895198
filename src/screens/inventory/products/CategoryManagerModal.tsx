import { Button, NativeSelect, TextInput } from "@mantine/core";
import { Archive } from "lucide-react";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import type {
  CategoryInput,
  CategoryOutcome,
  MessageOutcome,
  ProductCategory,
} from "../../../utils/productCatalogEngine/index.ts";
import { ManagerForm } from "./ManagerForm.tsx";
import styles from "./Products.module.css";
import { useManager } from "./useManager.ts";

interface CategoryManagerModalProps {
  categories: readonly ProductCategory[];
  onCreateCategory(input: CategoryInput): CategoryOutcome;
  onArchiveCategory(categoryId: string): MessageOutcome;
  onClose(): void;
}

export function CategoryManagerModal(props: CategoryManagerModalProps) {
  const { categories } = props;
  const { form, told, tell, submit } = useManager({ name: "", parentId: "", description: "" }, (typed) => {
    const name = typed.name.trim();
    if (!name) return "Category name is required.";
    const input = { name, description: typed.description.trim(), parentId: typed.parentId || null };
    const outcome = props.onCreateCategory(input);
    return outcome.success ? undefined : outcome.error;
  });
  const archive = (categoryId: string) => {
    const outcome = props.onArchiveCategory(categoryId);
    if (outcome.success) tell("Category archived safely.");
    else tell(outcome.error || "Failed to archive category.", true);
  };
  return (
    <Dialog
      title="Product Category Management"
      subtitle="Create nested parent-child categories and organize your catalog"
      width={640}
      error={told.isRefusal ? told.text : undefined}
      onClose={props.onClose}
    >
      <ManagerForm
        title="Add New Category"
        saveLabel="Create Category"
        done={told.isRefusal ? "" : told.text}
        onSubmit={() => submit("Category created successfully.")}
      >
        <TextInput
          label="Category Name *"
          data-autofocus
          placeholder="e.g. Traditional Sweets or Beverages"
          {...form.field("name")}
        />
        <NativeSelect
          label="Parent Category (Optional)"
          data={[
            { value: "", label: "-- Top Level Root Category --" },
            ...categories.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          {...form.field("parentId")}
        />
        <TextInput
          label="Description"
          placeholder="Short description for categorization..."
          {...form.field("description")}
        />
      </ManagerForm>
      <PageTitle section title={`Existing Categories (${categories.length})`} />
      <ul className={styles.rows}>
        {categories.map((category) => (
          <li key={category.id}>
            <span className={styles.words}>
              <b>{category.name}</b>
              {category.parentName && <span className={styles.two}>Subcategory of {category.parentName}</span>}
              {category.description && <span className={styles.two}>{category.description}</span>}
              <span className={styles.two}>
                Slug: {category.slug} • Assigned Items: {category.productCount}
              </span>
            </span>
            <Button
              variant="subtle"
              color="gray"
              title="Archive Category"
              aria-label={`Archive Category ${category.name}`}
              onClick={() => archive(category.id)}
            >
              <Archive size={18} aria-hidden />
            </Button>
          </li>
        ))}
      </ul>
    </Dialog>
  );
}
