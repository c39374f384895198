/** Where the outlet cooks, and which dish or category goes to which station. */
import { Button, Checkbox, ColorInput, Select, TextInput } from "@mantine/core";
import { Plus, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import {
  type KitchenActor,
  type KitchenItemRouting,
  type KitchenStation,
  restaurantKitchenEngine as kitchen,
  kitchenAndSave,
  PARTNER_KITCHEN_EVENT,
} from "../../../engines/partnerKitchen/index.ts";
import { PARTNER_MENU_EVENT, restaurantMenuEngine } from "../../../engines/partnerMenu/index.ts";
import { refused } from "../../../shared/refused.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { paise } from "../food.ts";
import styles from "./kitchen.module.css";

/**
 * The outlet is named by both ids, and the actor goes along with each change made below.
 */
interface ConfigProps {
  businessId: string;
  restaurantId: string;
  actor: KitchenActor;
  onClose(): void;
}

type ConfigTab = "STATIONS" | "ROUTING";

/** Takes a change and says what it did, once that is on disk. */
type Change = (step: () => unknown, done: string) => Promise<boolean>;

/**
 * Holds what the two tabs have in common: the stations, the busy state, the error and the line
 * that tells what was done. Stations and Rules keep their own forms and send each change up
 * through `change`, so one dialog reports for both.
 */
export default function KitchenStationConfig({ businessId, restaurantId, actor, onClose }: ConfigProps) {
  // `as const` makes this a tuple, which TypeScript needs before it lets the pair be spread into
  // separate parameters.
  const here = [businessId, restaurantId] as const;
  const [tab, setTab] = useState<ConfigTab>("STATIONS");
  // Stations and rules are both read under the kitchen event, so a change made in one tab also
  // reaches the other: a new station appears among the targets for a rule.
  const stations = useStore(() => kitchen.listKitchenStations(...here, true), PARTNER_KITCHEN_EVENT);
  const rules = useStore(() => kitchen.listKitchenItemRoutings(...here), PARTNER_KITCHEN_EVENT);
  const { isBusy, error, save } = useSaving();
  const [done, setDone] = useState("");
  // The old message goes first, so that it can't stand beside the error of a later attempt. The
  // step is passed on as a function because kitchenAndSave has to run it, and the new text is set
  // only when save reports success. The result goes back to the caller, which uses it to decide
  // whether its form may close.
  const change: Change = async (step, text) => {
    setDone("");
    const isDone = await save(() => kitchenAndSave(...here, actor, step));
    if (isDone) setDone(text);
    return isDone;
  };
  const shared = { businessId, restaurantId, actor, stations, change };
  // Both sections stay mounted and the one not chosen is only hidden. A half-filled station or
  // rule is therefore still there after a look at the other tab; drawing them conditionally would
  // throw that input away.
  return (
    <Dialog
      title="Kitchen Stations & Routing Configuration"
      subtitle="Configure cooking stations, default SLAs, and automated item dispatch rules"
      width={800}
      busy={isBusy}
      error={error}
      onClose={onClose}
      leaveLabel="Done"
    >
      <div className={styles.stack}>
        <Tabs<ConfigTab>
          items={[
            { value: "STATIONS", label: `Kitchen Stations (${stations.length})` },
            { value: "ROUTING", label: `Item Routing Rules (${rules.length})` },
          ]}
          value={tab}
          onChange={setTab}
          label="Configuration"
        />
        {done && <p role="status">{done}</p>}
        <div hidden={tab !== "STATIONS"} className={tab === "STATIONS" ? styles.stack : undefined}>
          <Stations {...shared} />
        </div>
        <div hidden={tab !== "ROUTING"} className={tab === "ROUTING" ? styles.stack : undefined}>
          <Rules {...shared} rules={rules} />
        </div>
      </div>
    </Dialog>
  );
}

/**
 * onClose is left out: a section can change things but can't close the dialog around it.
 */
interface SectionProps extends Omit<ConfigProps, "onClose"> {
  stations: readonly KitchenStation[];
  change: Change;
}

/**
 * The target time is text here, as it comes from a field, and becomes a number only when the
 * station is created.
 */
const newStation = { name: "", code: "", description: "", color: "#3b82f6", sla: "15", isDefault: false };

/**
 * Lists the stations, adds new ones and deletes them after a confirmation. It keeps no copy of the
 * list: after a change the new `stations` come in from the parent. The default station has no
 * delete key, so that dishes keep a place to fall back to.
 */
function Stations({ businessId, restaurantId, actor, stations, change }: SectionProps) {
  const [isAdding, setAdding] = useState(false);
  // The station whose deletion waits for a yes; undefined means that no question is open.
  const [leaving, setLeaving] = useState<KitchenStation>();
  // The station named in the two deletion messages: the default one, else the first in the list.
  // It serves the wording only, as deleteKitchenStation is not told of it; whoever changes where
  // the engine moves the dishes must change this choice too.
  const heir = stations.find(({ isDefault }) => isDefault) ?? stations[0];
  // A field that is in order yields false, any other its message. For the target time "15" passes,
  // while "" counts as 0 and fails the lower bound, "7.5" is no whole number and "121" is above
  // the upper bound.
  const form = useForm(newStation, ({ name, code, sla }) => ({
    name: !name && "Please fill in this field",
    code: !code && "Please fill in this field",
    sla: !(Number.isInteger(Number(sla)) && Number(sla) >= 1 && Number(sla) <= 120) && "1 to 120 minutes",
  }));
  // Checks the fields, saves through `change` and tidies up only after success. preventDefault
  // keeps the browser from sending the form and reloading the page.
  const create = async (event: FormEvent) => {
    event.preventDefault();
    // The form is marked noValidate, so the browser checks nothing and this call has to stop a
    // wrong entry and show the messages at the fields.
    if (!form.check()) return;
    const { name, code, description, color, sla, isDefault } = form.values;
    // Name, code and description lose their outer blanks here, after the form check, which still
    // saw them as typed.
    const input = {
      businessId,
      restaurantId,
      name: name.trim(),
      code: code.trim(),
      description: description.trim(),
      color,
      targetSlaMinutes: Number(sla) || 15,
      isDefault,
    };
    // A name of blanks alone passes the form check, since "  " is not empty, but is "" after
    // trimming. That case is caught here, and inside the step, so that the refusal takes the same
    // way to the dialog's error as a failure of the engine.
    const isMade = await change(
      () =>
        input.name && input.code
          ? kitchen.createKitchenStation(input, actor)
          : refused("MISSING", "Station name and code are required."),
      `Station '${name}' created successfully.`,
    );
    // After a failure the form stays open with all its input, ready for another try.
    if (!isMade) return;
    setAdding(false);
    // Colour and target time are left as they were, so they carry over to the next station. Name,
    // code, description and the default mark are cleared, as they belong to one station.
    form.set({ name: "", code: "", description: "", isDefault: false });
  };
  return (
    <>
      <PageTitle
        section
        title="Operational Kitchen Stations"
        line="Incoming tickets and dishes are routed to these designated stations."
      >
        {!isAdding && (
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => setAdding(true)}>
            Add Station
          </Button>
        )}
      </PageTitle>
      {isAdding && (
        <form
          className={styles.fields}
          aria-label="New Kitchen Station"
          noValidate
          onSubmit={(event) => void create(event)}
        >
          <TextInput label="Station Name *" placeholder="e.g. Tandoor & Grill" {...form.field("name")} />
          <TextInput label="Station Code * (Uppercase)" placeholder="e.g. TANDOOR" {...form.field("code")} />
          <QuantityField label="Target SLA (Minutes)" {...form.field("sla")} />
          <ColorInput label="Color Tag" withEyeDropper={false} {...form.field("color")} />
          <TextInput
            data-wide=""
            label="Description"
            placeholder="Station responsibilities and equipment..."
            {...form.field("description")}
          />
          <Checkbox
            label="Set as default fallback station"
            checked={form.values.isDefault}
            onChange={({ currentTarget }) => form.set({ isDefault: currentTarget.checked })}
          />
          <div className={styles.formKeys}>
            <Button variant="default" onClick={() => setAdding(false)}>
              Cancel
            </Button>
            <Button type="submit">Create Station</Button>
          </div>
        </form>
      )}
      <ul className={styles.lines}>
        {stations.map((station) => (
          <li key={station.stationId}>
            <i className={styles.tile} style={{ background: station.color }} aria-hidden />
            <div>
              <b>{station.name}</b> <StateBadge>{station.code}</StateBadge>{" "}
              {station.isDefault && <StateBadge tone="blue">DEFAULT</StateBadge>}{" "}
              {!station.isActive && <StateBadge tone="yellow">INACTIVE</StateBadge>}
              <small>{station.description || "No description"}</small>
            </div>
            <span className={styles.small}>{station.targetSlaMinutes} min SLA</span>
            {!station.isDefault && (
              <IconTool label="Delete Station" of={station.name} icon={Trash2} onClick={() => setLeaving(station)} />
            )}
          </li>
        ))}
      </ul>
      {leaving && (
        <Confirm
          title="Are you sure you want to delete this kitchen station?"
          message={`${leaving.name}: its dishes, also those on open tickets, then go to ${heir?.name}.`}
          confirmLabel="Delete Station"
          danger
          onConfirm={async () => {
            // The success text is put together before the deletion runs, so it names the same
            // station as the question did, even though the list changes meanwhile. The result is
            // not needed here: a failure shows in the dialog around this one.
            await change(
              () => kitchen.deleteKitchenStation(leaving.stationId, businessId, restaurantId, actor),
              `Station removed. Its dishes are now at ${heir?.name}.`,
            );
            // Comes after the await, so the question stays up while the deletion is being saved
            // and then closes, whatever the outcome.
            setLeaving(undefined);
          }}
          onCancel={() => setLeaving(undefined)}
        />
      )}
    </>
  );
}

/**
 * Dish and category have a field each, so switching "Route By" back and forth keeps both choices;
 * `by` decides which of them counts.
 */
const newRule = { by: "ITEM", itemId: "", categoryId: "", stationId: "" };

/**
 * Lists the routing rules and adds or removes them. A rule holds ids only, so names and colours
 * are looked up among dishes, categories and stations at each drawing, and a renamed dish shows
 * its new name at once.
 */
function Rules(props: SectionProps & { rules: readonly KitchenItemRouting[] }) {
  const { businessId, restaurantId, actor, stations, rules, change } = props;
  const here = [businessId, restaurantId] as const;
  // Dishes and categories belong to the menu, hence another event than the one for stations and
  // rules.
  const dishes = useStore(() => restaurantMenuEngine.getRestaurantMenuItems(...here), PARTNER_MENU_EVENT);
  const categories = useStore(() => restaurantMenuEngine.getRestaurantMenuCategories(...here), PARTNER_MENU_EVENT);
  const [isAdding, setAdding] = useState(false);
  // No field checks are given: what is missing depends on `by` and is worked out in `create`.
  const form = useForm(newRule);
  const { by, itemId, categoryId, stationId } = form.values;
  const isByItem = by === "ITEM";
  // Works like its namesake in Stations, except that gaps show as the dialog's error and not at
  // the fields.
  const create = async (event: FormEvent) => {
    event.preventDefault();
    // Yields the first complaint that applies, or false when nothing is missing. With neither
    // station nor dish chosen only the station is asked for; once it is there, the next attempt
    // asks for the dish.
    const missing =
      (!stationId && "Please select a target kitchen station.") ||
      (isByItem && !itemId && "Please select a menu item to route.") ||
      (!isByItem && !categoryId && "Please select a category to route.");
    // The station's own target time counts for what is sent there.
    const rule = { businessId, restaurantId, stationId, ...(isByItem ? { itemId } : { categoryId }) };
    // The refusal is made inside the step, so `change` clears the old message and shows the error
    // as with any other failure. An incomplete rule never gets as far as the engine.
    const isMade = await change(
      () => (missing ? refused("MISSING", missing) : kitchen.configureKitchenItemRouting(rule, actor)),
      "Routing rule configured successfully.",
    );
    if (!isMade) return;
    setAdding(false);
    // The station and the way of routing stay chosen, so several dishes can be sent to one station
    // in a row.
    form.set({ itemId: "", categoryId: "" });
  };
  // The dish comes first, then the category. If a rule's dish is no longer on the menu and the
  // rule has no category, neither search finds anything and the row reads "Unknown Target"; it is
  // still listed and can be removed.
  const targetOf = (rule: KitchenItemRouting): string => {
    const dish = dishes.find((each) => each.itemId === rule.itemId);
    const category = categories.find((each) => each.categoryId === rule.categoryId);
    return dish?.name ?? (category ? `Category: ${category.name}` : "Unknown Target");
  };
  return (
    <>
      <PageTitle
        section
        title="Item & Category Station Routing"
        line="Map specific dishes or entire categories to dedicated kitchen preparation stations."
      >
        {!isAdding && (
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => setAdding(true)}>
            New Routing Rule
          </Button>
        )}
      </PageTitle>
      {isAdding && (
        <form
          className={styles.fields}
          aria-label="Configure Item Routing"
          noValidate
          onSubmit={(event) => void create(event)}
        >
          <Select
            label="Route By"
            data={[
              { value: "ITEM", label: "Specific Menu Item" },
              { value: "CATEGORY", label: "Menu Category (Fallback)" },
            ]}
            allowDeselect={false}
            {...form.field("by")}
          />
          {isByItem ? (
            <Select
              label="Select Item *"
              placeholder="-- Choose Item --"
              searchable
              data={dishes.map(({ itemId: value, name, price }) => ({ value, label: `${name} (${paise(price)})` }))}
              {...form.field("itemId")}
            />
          ) : (
            <Select
              label="Select Category *"
              placeholder="-- Choose Category --"
              data={categories.map(({ categoryId: value, name: label }) => ({ value, label }))}
              {...form.field("categoryId")}
            />
          )}
          <Select
            label="Target Kitchen Station *"
            placeholder="-- Choose Station --"
            data={stations.map(({ stationId: value, name, code }) => ({ value, label: `${name} (${code})` }))}
            {...form.field("stationId")}
          />
          <div className={styles.formKeys}>
            <Button variant="default" onClick={() => setAdding(false)}>
              Cancel
            </Button>
            <Button type="submit">Save Routing Rule</Button>
          </div>
        </form>
      )}
      {rules.length ? (
        <ul className={styles.lines}>
          {rules.map((rule) => {
            // May find nothing if the station is no longer listed. The row then takes a stand-by
            // colour and reads "Unassigned Station", so the rule stays visible and removable.
            const station = stations.find((each) => each.stationId === rule.stationId);
            return (
              <li key={rule.routingId}>
                <i className={styles.tile} style={{ background: station?.color ?? "#3b82f6" }} aria-hidden />
                <div>
                  <b>{targetOf(rule)}</b> → {station?.name ?? "Unassigned Station"}
                  <small>{rule.itemId ? "Item-specific rule" : "Category-wide fallback rule"}</small>
                </div>
                <IconTool
                  label="Remove Routing Rule"
                  of={targetOf(rule)}
                  icon={Trash2}
                  onClick={() =>
                    void change(
                      () => kitchen.removeKitchenItemRouting(rule.routingId, ...here, actor),
                      "Routing rule removed.",
                    )
                  }
                />
              </li>
            );
          })}
        </ul>
      ) : (
        <p className={styles.none}>
          No custom routing rules defined. All items default to the primary kitchen station.
        </p>
      )}
    </>
  );
}
