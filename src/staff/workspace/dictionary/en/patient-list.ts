// The texts of the patient list and its filters.
import { counted } from "../../../../data/tables/counted.ts";

/**
 * Words the patient list, its filters and the dialog that manages them. Texts with {label} or {q}
 * are plain strings, not functions: whoever shows them puts the value in, or the braces appear on
 * the screen. With the label "Braces", pfEditAria becomes "Edit Braces". By contrast, filterMore
 * and pfSectionInUse are called with a number, so 4 hidden filters give "+4 more". The name in
 * sectionGeneral, "Other", is repeated inside pfSectionNone, pfSectionsEmpty and both forms of
 * pfSectionInUse, so renaming it means changing all of them, or the dialog points to a section
 * that the list calls something else.
 */
export const patientList = {
  // The dialog that manages filters and sections
  pfManageTitle: "Patient filters",
  pfManageLede:
    "Curate the filters every clinician sees on the patient list — reorder, rename or retire them any time.",
  pfLoading: "Loading filters…",
  pfLoadError: "Could not load filters.",
  pfRetry: "Retry",
  pfEmpty: "No filters yet — add the first one below.",
  pfLabelField: "Filter name",
  pfLabelPh: "e.g. Orthodontics",
  pfKeywordsField: "Matches (chief complaint or condition category)",
  pfKeywordPh: "e.g. braces",
  pfKeywordAdd: "Add",
  pfKeywordRemove: "Remove keyword", // before ": " and the word
  pfKeywordsEmptyHint: "Add at least one keyword this filter should match.",
  pfCreate: "New filter",
  pfSaving: "Saving…",
  pfEditAria: "Edit {label}",
  pfDeleteAria: "Delete {label}",
  pfDeleteConfirm: 'Delete the filter "{label}"? Patients keep their data — only the filter is removed.',
  pfDeleteYes: "Yes, delete",
  pfMoveUp: "Move up",
  pfMoveDown: "Move down",
  pfReorderFailed: "Some filters could not be reordered — reverted to the saved order.",
  pfDismiss: "Dismiss",
  pfSectionField: "Main section",
  pfSectionHint: "Which section this filter belongs to. A patient can appear under more than one section.",
  pfSectionNone: "No section (Other)",
  pfSectionsTitle: "Main sections",
  pfSectionsLede:
    "The top-level sections your filters are grouped under. Rename them, add your own, or remove what you do not treat.",
  pfSectionsEmpty: "No sections — every filter shows under “Other”.",
  pfSectionAdd: "+ New section",
  pfSectionNamePh: "e.g. Extractions & Oral Surgery", // of the English name, in either language
  pfSectionNameArPh: "مثال: قلع وجراحة الفم", // of the Arabic name, in either language
  pfSectionEnLabel: "English",
  pfSectionArLabel: "Arabic",
  pfSectionRemoveAria: "Remove the section {label}",
  pfSectionInUse: counted("en", {
    one: "1 filter moves to “Other”",
    other: "{n} filters move to “Other”",
  }),
  pfSectionsSave: "Save sections",
  pfSectionsError: "Could not save the sections — nothing changed.",
  pfSectionsRestore: "Restore the default sections",
  pfSectionsNameRequired: "Every section needs a name.",
  pfBack: "Back",

  // Row of filters
  filterMore: (hidden: number) => `+${hidden} more`,
  filterLess: "Show less",
  filterClear: "Clear filters",
  filterSearchPh: "Search this section…",
  filterSearchAria: "Search filters in this section by name or keyword",
  filterSearchNone: "No filter here matches “{q}”.",

  // Chips of filters
  filtersLabel: "Filter patients",
  filtersChipLoading: "Loading filters…",
  filtersChipError: "Could not load filters.",

  // Main sections
  sectionGeneral: "Other",
  sectionChipAria: "Main section: {label}",
  sectionNoFilters: "No filters in this section yet — add one from Manage.",

  // Registration date
  dateFilterLabel: "Filter by registration date",
  dateFilterDay: "Day",
  dateFilterMonth: "Month",
  dateFilterYear: "Year",
  dateFilterError: "Could not apply the date filter — showing the unfiltered list.",

  // Column heads
  plColName: "Name",
  plColPhone: "Phone",
  plColCondition: "Condition",
  plColStatus: "Status",
  plColSince: "Registered",
};
