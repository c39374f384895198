import { Confirm } from "./Confirm.tsx";

interface LeaveQuestionProps {
  title?: string;
  onLeave(): void;
  onStay(): void;
}

/** Asked before much of what was typed would be lost. */
export const LeaveQuestion = ({ title = "Abhi save nahi hua", onLeave, onStay }: LeaveQuestionProps) => (
  <Confirm
    title={title}
    message="Jo likha hai woh mit jayega."
    confirmLabel="Leave Without Saving"
    cancelLabel="Keep Editing"
    danger
    onConfirm={onLeave}
    onCancel={onStay}
  />
);
