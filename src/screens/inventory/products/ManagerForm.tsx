import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./Products.module.css";

interface ManagerFormProps {
  title: string;
  saveLabel: string;
  /** What has just been done, in a sentence. */
  done: string;
  onSubmit(): void;
  children: ReactNode;
}

/** The small form above a list that it adds to; several can be added one after the other. */
export const ManagerForm = ({ title, saveLabel, done, onSubmit, children }: ManagerFormProps) => (
  <form
    className={styles.manager}
    onSubmit={(event) => {
      event.preventDefault();
      event.stopPropagation(); // it may lie over the product form
      onSubmit();
    }}
  >
    <PageTitle section title={title} />
    {children}
    <p className={styles.done} role="status">
      {done}
    </p>
    <Button type="submit">{saveLabel}</Button>
  </form>
);
