/** Patients, doctors, consultations and medical bills of a clinic. */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { assertIndustryPermission } from "../rights.ts";
import { appendRecord, recordsOf } from "../store.ts";
import type { IndustryActor } from "../types.ts";
import { addUp, documentNumber, type Kept, noteNewRecord, outstanding } from "./common.ts";

/**
 * What the caller knows about a patient. The code, the id and the creation time are added by
 * registerHealthcarePatient.
 */
export interface PatientInput {
  name: string;
  phone: string;
  gender: string;
  age: number;
  bloodGroup?: string;
  allergies: string[];
  medicalHistoryNotes?: string;
}

export interface HealthcarePatient extends PatientInput, Kept {
  patientCode: string;
  createdAt: string;
}

export function registerHealthcarePatient(
  businessId: string,
  patient: PatientInput,
  actor: IndustryActor,
): HealthcarePatient {
  assertIndustryPermission(actor.actorRole, "patient.manage");
  // Five digits are asked for here instead of the usual six, so a time that ends in 482913 gives
  // the code P-82913.
  const saved = appendRecord<HealthcarePatient>("HEALTHCARE_PATIENTS", {
    ...patient,
    id: newId("pat", 5),
    patientCode: documentNumber("P", 5),
    businessId,
    createdAt: nowIso(),
  });
  // The audit entry gets the patient code alone; name, phone and medical notes stay in the patient
  // record.
  noteNewRecord(businessId, actor, "HEALTHCARE", { patientCode: saved.patientCode });
  return saved;
}

export function listHealthcarePatients(businessId: string, actor: IndustryActor): HealthcarePatient[] {
  // Reading has a right of its own, patient.view, apart from the patient.manage that registering
  // asks for.
  assertIndustryPermission(actor.actorRole, "patient.view");
  return recordsOf("HEALTHCARE_PATIENTS", businessId);
}

export interface DoctorInput {
  name: string;
  specialization: string;
  qualification: string;
  phone: string;
  scheduleDays: string[];
  consultationFee: number;
  isActive: boolean;
}

export interface HealthcareDoctor extends DoctorInput, Kept {
  doctorCode: string;
}

export function addHealthcareDoctor(businessId: string, doctor: DoctorInput, actor: IndustryActor): HealthcareDoctor {
  assertIndustryPermission(actor.actorRole, "doctor.manage");
  // The code takes the last four digits of the time, so one that ends in 482913 gives DOC-2913.
  // The generated fields follow the spread and win over fields of the same name in the input.
  const saved = appendRecord<HealthcareDoctor>("HEALTHCARE_DOCTORS", {
    ...doctor,
    id: newId("doc", 5),
    doctorCode: documentNumber("DOC", 4),
    businessId,
  });
  noteNewRecord(businessId, actor, "HEALTHCARE", { doctorCode: saved.doctorCode });
  return saved;
}

export interface ConsultationInput {
  /**
   * Both ids are stored as given and are not looked up here, so the caller has to pass ids of a
   * patient and a doctor that exist.
   */
  patientId: string;
  doctorId: string;
  consultationDate: string;
  chiefComplaints: string;
  diagnosis: string;
  vitals: { temp?: string; bp?: string; pulse?: string };
  prescription: {
    medicineName: string;
    dosage: string;
    frequency: string;
    durationDays: number;
    instructions?: string;
  }[];
  diagnosticTests: string[];
  consultationFee: number;
  isBilled: boolean;
}

/**
 * Adds no fields beyond the id and the business, since a consultation has neither a number nor
 * computed amounts.
 */
export interface HealthcareConsultation extends ConsultationInput, Kept {}

export function recordHealthcareConsultation(
  businessId: string,
  consultation: ConsultationInput,
  actor: IndustryActor,
): HealthcareConsultation {
  assertIndustryPermission(actor.actorRole, "prescription.manage");
  // The id and businessId come after the spread, so the record belongs to the business of the call
  // even if the input carries another one.
  return appendRecord("HEALTHCARE_CONSULTATIONS", { ...consultation, id: newId("cst", 5), businessId });
}

export interface MedicalBillInput {
  patientId: string;
  patientName: string;
  consultationCharges: number;
  diagnosticCharges: number;
  treatmentCharges: number;
  medicineCharges: number;
  otherCharges: number;
  /**
   * Counts against the total as long as paidAmount is missing or zero. Once there is a paidAmount,
   * that figure is used instead, and the two are not added together.
   */
  advance?: number;
  paidAmount?: number;
  status: string;
}

/**
 * The total and the open amount are fixed when the bill is saved. The status is taken from the
 * caller and is not worked out from them.
 */
export interface HealthcareBill extends MedicalBillInput, Kept {
  billNumber: string;
  totalAmount: number;
  outstandingAmount: number;
  createdAt: string;
}

export function createHealthcareBill(businessId: string, bill: MedicalBillInput, actor: IndustryActor): HealthcareBill {
  assertIndustryPermission(actor.actorRole, "patient.manage");
  // Charges of 500, 300, 0, 200 and 0 make 1000. addUp takes an undefined charge as 0, so a gap in
  // the input does not turn the total into NaN.
  const totalAmount = addUp([
    bill.consultationCharges,
    bill.diagnosticCharges,
    bill.treatmentCharges,
    bill.medicineCharges,
    bill.otherCharges,
  ]);
  // With a total of 1000, an advance of 100 and no payment leave 900 open; a payment of 400 leaves
  // 600, with or without the advance. Paying 1200 leaves 0 and not -200.
  const saved = appendRecord<HealthcareBill>("HEALTHCARE_BILLS", {
    ...bill,
    id: newId("bill", 5),
    billNumber: documentNumber("MED"),
    businessId,
    totalAmount,
    outstandingAmount: outstanding(totalAmount, bill.paidAmount, bill.advance),
    createdAt: nowIso(),
  });
  noteNewRecord(businessId, actor, "HEALTHCARE", { billNumber: saved.billNumber });
  return saved;
}
