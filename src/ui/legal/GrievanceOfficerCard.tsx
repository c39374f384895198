import styles from "./GrievanceOfficerCard.module.css";

interface GrievanceOfficerCardProps {
  officer: { name: string; email: string; phone: string };
  /** What can be expected: "Answers within 15 days". */
  line?: string;
}

/** Who hears complaints, and how to reach them. */
export const GrievanceOfficerCard = ({ officer, line }: GrievanceOfficerCardProps) => (
  <address className={styles.card}>
    <small>Grievance officer</small>
    <b>{officer.name}</b>
    {officer.email && <a href={`mailto:${officer.email}`}>{officer.email}</a>}
    {officer.phone && <a href={`tel:${officer.phone.replace(/[^\d+]/g, "")}`}>{officer.phone}</a>}
    {line && <small>{line}</small>}
  </address>
);
