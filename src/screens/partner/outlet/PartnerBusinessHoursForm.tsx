/** When an outlet is open, day by day. */
import { Button, Checkbox } from "@mantine/core";
import { TimeInput } from "@mantine/dates";
import { RotateCcw } from "lucide-react";
import { useState } from "react";
import { minuteOfDay } from "../../../engines/partner/checks.ts";
import {
  DAYS_OF_WEEK,
  type DayHours,
  type PartnerActor,
  type RestaurantPartnerProfile,
  restaurantEngine,
  type WeeklyBusinessHours,
} from "../../../engines/partner/index.ts";
import { OutletForm } from "./OutletForm.tsx";
import styles from "./outlet.module.css";
import { usePartnerSave } from "./usePartnerSave.ts";

interface HoursFormProps {
  profile: RestaurantPartnerProfile;
  actor: PartnerActor;
}

export default function PartnerBusinessHoursForm(props: HoursFormProps) {
  const [week, setWeek] = useState(() => hoursOf(props.profile));
  return <WeeklyHours {...props} week={week} onChange={setWeek} />;
}

export const hoursOf = ({ businessHours }: RestaurantPartnerProfile): WeeklyBusinessHours =>
  businessHours ?? restaurantEngine.getDefaultBusinessHours();

interface WeeklyHoursProps extends HoursFormProps {
  /** As it is being changed. */
  week: WeeklyBusinessHours;
  onChange(week: WeeklyBusinessHours): void;
  /** Stands within the onboarding, whose next step is the red one. */
  isStep?: boolean;
}

export function WeeklyHours({ profile, actor, week, onChange: setWeek, isStep }: WeeklyHoursProps) {
  const saving = usePartnerSave();
  const isLocked = profile.approvalStatus === "SUSPENDED";
  const change = (day: DayHours) => setWeek({ ...week, [day.day]: day });
  const applyToAll = (model: DayHours) => {
    setWeek(Object.fromEntries(DAYS_OF_WEEK.map((day) => [day, { ...model, day }])) as WeeklyBusinessHours);
    saving.say(`Applied ${model.day} timings to all 7 days! Click Save to confirm.`);
  };
  const save = () =>
    void saving.save(
      () => restaurantEngine.updateRestaurantBusinessHours(profile.id, profile.businessId, week, actor),
      "Weekly restaurant operational hours saved successfully!",
    );
  return (
    <OutletForm
      title="Weekly Operating Schedule & Shift Hours"
      line="Configure daily opening and closing slots. Customers can order only during active hours."
      tools={
        <Button
          variant="default"
          leftSection={<RotateCcw size={18} aria-hidden />}
          onClick={() => setWeek(restaurantEngine.getDefaultBusinessHours())}
        >
          Reset Standard (09:00 - 23:00)
        </Button>
      }
      saveLabel="Save Weekly Operating Hours"
      busyLabel="Saving Schedule..."
      saving={saving}
      isLocked={isLocked}
      isQuiet={isStep}
      onSave={save}
    >
      <div className={styles.week}>
        <div className={styles.scale} aria-hidden>
          {["12 am", "6 am", "12 pm", "6 pm"].map((hour) => (
            <span key={hour}>{hour}</span>
          ))}
        </div>
        {DAYS_OF_WEEK.map((day) => (
          <Day
            key={day}
            hours={week[day] ?? { day, isOpen: false, is24Hours: false, openTime: "", closeTime: "" }}
            isLocked={isLocked}
            onChange={change}
            onApplyToAll={applyToAll}
          />
        ))}
      </div>
    </OutletForm>
  );
}

interface DayProps {
  hours: DayHours;
  isLocked: boolean;
  onChange(hours: DayHours): void;
  onApplyToAll(hours: DayHours): void;
}

function Day({ hours, isLocked, onChange, onApplyToAll }: DayProps) {
  const { day, isOpen, is24Hours, openTime, closeTime } = hours;
  const [from, to] = is24Hours ? [0, 24 * 60] : [minuteOfDay(openTime), minuteOfDay(closeTime)];
  const percent = (minutes: number) => `${minutes / 14.4}%`;
  return (
    <fieldset className={styles.day} data-closed={!isOpen || undefined} disabled={isLocked}>
      <Checkbox label={day} checked={isOpen} onChange={() => onChange({ ...hours, isOpen: !isOpen })} />
      {isOpen && !is24Hours ? (
        <div className={styles.times}>
          <TimeInput
            aria-label={`${day} Open:`}
            value={openTime}
            onChange={({ currentTarget }) => onChange({ ...hours, openTime: currentTarget.value })}
          />
          to
          <TimeInput
            aria-label={`${day} Close:`}
            value={closeTime}
            onChange={({ currentTarget }) => onChange({ ...hours, closeTime: currentTarget.value })}
          />
        </div>
      ) : (
        <p>{isOpen ? "Open 24 Hours (All Day)" : "Closed All Day"}</p>
      )}
      <div className={styles.track} aria-hidden>
        {isOpen && to > from && <i style={{ left: percent(from), width: percent(to - from) }} />}
      </div>
      <Checkbox
        label="24-Hour Operation"
        checked={is24Hours}
        disabled={!isOpen}
        onChange={() => onChange({ ...hours, is24Hours: !is24Hours })}
      />
      <Button variant="subtle" color="accent" disabled={!isOpen} onClick={() => onApplyToAll(hours)}>
        Apply to all 7 days
      </Button>
    </fieldset>
  );
}
