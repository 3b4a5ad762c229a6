// Which examinations a patient's chart shows, and in which order.
import type { Id } from "../../../data/records/session.ts";
import type { SpecialtyField, SpecialtySection } from "../../../data/tables/specialty-sections.ts";

/** A field that staff have added to a section. */
export type CustomField = {
  id: Id;
  scope: "global" | "patient";
  /** Its label is gone, or belongs to another patient, but this one has a text under it. */
  readOnly: boolean;
  archived: boolean;
};

/** A section with the fields that staff have added to it. */
export type SectionDef = Omit<SpecialtySection, "fields"> & {
  fields: (SpecialtyField & { custom?: CustomField })[];
};

/** One examination: the section itself, or the same again for a later visit. */
export type SectionInstance = {
  /** The key of its card: "sp:" and `instId`. */
  key: string;
  /** "ortho", or "ortho::v2" for a later visit. */
  instId: string;
  def: SectionDef;
  /** Null for the section itself. */
  visitNo: number | null;
  /** Shown only because staff have switched it on. */
  manual: boolean;
};
