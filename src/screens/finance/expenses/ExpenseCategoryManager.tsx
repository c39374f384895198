import { Button, ColorSwatch, TextInput } from "@mantine/core";
import { Check, Plus } from "lucide-react";
import { useState } from "react";
import {
  EXPENSES_UPDATED_EVENT,
  type ExpenseActor,
  type ExpenseCategory,
  expenseEngine,
} from "../../../engines/expenses/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./Expenses.module.css";

interface ExpenseCategoryManagerProps {
  isOpen: boolean;
  onClose(): void;
  businessId: string;
  actor: ExpenseActor;
  onCategoriesUpdated?(): void;
}

const colours = [
  ["#6366F1", "#3B82F6", "#10B981", "#F59E0B", "#EF4444", "#8B5CF6"],
  ["#EC4899", "#06B6D4", "#14B8A6", "#F97316", "#84CC16", "#64748B"],
].flat();

export const ExpenseCategoryManager = ({ isOpen, ...props }: ExpenseCategoryManagerProps) =>
  isOpen ? <Manager {...props} /> : null;

function Manager({ businessId, actor, onClose, onCategoriesUpdated }: Omit<ExpenseCategoryManagerProps, "isOpen">) {
  const categories = useStore(() => expenseEngine.listExpenseCategories(businessId, true), EXPENSES_UPDATED_EVENT);
  const [isAdding, setAdding] = useState(false);
  const [typed, setTyped] = useState({ name: "", description: "", color: colours[0]! });
  const [made, setMade] = useState("");
  const { save, error, clearError } = useSaving();

  const create = () =>
    save(() => {
      setMade("");
      const answer = expenseEngine.createExpenseCategory(businessId, actor, { ...typed, icon: "Folder" });
      if (!answer.success) return answer.error || "Failed to create category";
      setMade(`Category "${answer.category.name}" created successfully.`);
      setTyped({ ...typed, name: "", description: "" });
      setAdding(false);
      return onCategoriesUpdated?.();
    });
  const toggle = ({ id, status }: ExpenseCategory) =>
    save(() => {
      // The second tap would undo the first.
      restSpot();
      const next = status === "ACTIVE" ? "INACTIVE" : "ACTIVE";
      const answer = expenseEngine.updateExpenseCategory(businessId, id, actor, { status: next });
      if (!answer.success) return answer.error || "Failed to update status";
      return onCategoriesUpdated?.();
    });

  return (
    <Dialog
      title="Expense Categories"
      subtitle="Manage operational overhead categories and classification codes"
      width={600}
      error={error}
      onClose={onClose}
      leaveLabel="Done"
    >
      <div className={styles.block}>
        {made && (
          <p role="status" className={styles.done}>
            {made}
          </p>
        )}
        {isAdding ? (
          <form
            className={styles.block}
            noValidate
            onSubmit={(event) => {
              event.preventDefault();
              void create();
            }}
          >
            <h3>New Category</h3>
            <TextInput
              label="Category Name"
              required
              data-autofocus
              placeholder="e.g., Warehouse AC Servicing, Delivery Courier"
              value={typed.name}
              onChange={(event) => setTyped({ ...typed, name: event.currentTarget.value })}
            />
            <TextInput
              label="Description (Optional)"
              placeholder="Purpose of this expense category..."
              value={typed.description}
              onChange={(event) => setTyped({ ...typed, description: event.currentTarget.value })}
            />
            <fieldset className={styles.colours}>
              <legend>Category Accent Color</legend>
              {colours.map((color) => (
                <ColorSwatch
                  key={color}
                  component="button"
                  type="button"
                  color={color}
                  aria-label={color}
                  aria-pressed={typed.color === color}
                  onClick={() => setTyped({ ...typed, color })}
                >
                  {typed.color === color && <Check size={16} color="white" aria-hidden />}
                </ColorSwatch>
              ))}
            </fieldset>
            <div className={styles.keys}>
              <Button variant="default" onClick={() => setAdding(false)}>
                Cancel
              </Button>
              <Button type="submit">Save Category</Button>
            </div>
          </form>
        ) : (
          <div className={styles.file}>
            <span>
              <b>Custom Expense Category</b>
              <p className={styles.hint}>Add specialized overhead tags for your business</p>
            </span>
            <Button
              leftSection={<Plus size={18} aria-hidden />}
              onClick={() => {
                clearError();
                setMade("");
                setAdding(true);
              }}
            >
              Add Category
            </Button>
          </div>
        )}
        <section>
          <h3>Active & Default Categories ({categories.length})</h3>
          {categories.map((category) => (
            <div key={category.id} data-dim={category.status === "INACTIVE" || undefined}>
              <ListRow
                icon={<i className={styles.dot} style={{ background: category.color || colours[0] }} />}
                name={category.name}
                beside={category.code}
                details={category.description}
                badge={category.isSystemDefault && <StateBadge>Default</StateBadge>}
                tools={
                  <RowTool
                    label={category.status}
                    hint={`${category.name}: ${category.status}`}
                    onClick={() => void toggle(category)}
                  />
                }
              />
            </div>
          ))}
        </section>
      </div>
    </Dialog>
  );
}
