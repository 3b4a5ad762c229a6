// The texts of the tooth chart.
export const toothChart = {
  toothChartTitle: "Tooth chart",
  toothAria: "Tooth", // before a number
  toothUnmarked: "not recorded",
  toothOk: "Sound",
  toothWatch: "Watch",
  toothProblem: "Problem",
  toothPermanentHint: "Permanent dentition (FDI)",
  toothPrimaryHint: "Primary dentition (FDI)",
  toothNote: "Tooth note",
  toothNotePh: "Finding, plan, surface…",
  toothPickFirst: "Choose a status first",
  toothSaved: "Saved",
  toothClear: "Clear mark",
  toothReadOnly: "Reception may read the chart; a dentist records it.",
  toothLegacy: "Earlier chart notes",
  toothLegendTitle: "What the colours mean",
  toothDetails: "Details",
  toothCondition: "Condition",
  toothProcedure: "Procedure status",
  toothSurfaces: "Surfaces",
  toothMulti: "Select several",
  toothMultiOn: "Selecting — tap teeth",
  toothSelected: "selected", // after a number
  toothClearSelection: "Clear selection",
  // The unmarked count comes first: 3 and 5 give "3 of 5 teeth are unmarked — choose a status
  // first". Both are plain numbers, so swapped arguments would still compile.
  toothBulkNeedsStatus: (unmarked: number, selected: number) =>
    `${unmarked} of ${selected} teeth are unmarked — choose a status first`,
  // A function, so that each language can place the numbers where its own sentence needs them. The
  // failed teeth come as one finished string, which is inserted unchanged: 2, 3 and "16" give "2
  // of 3 saved — failed: 16". The test of the texts expects exactly this wording.
  toothBulkPartial: (saved: number, tried: number, failed: string) =>
    `${saved} of ${tried} saved — failed: ${failed}`,
  toothDentitionPermanent: "Permanent",
  toothDentitionMixed: "Mixed",
  toothDentitionPrimary: "Primary",
  toothIsPrimary: "Primary tooth",
  toothMixedHint: "Mixed dentition (FDI) — tap «Primary tooth» on any tooth still in place",
  toothEdit: "Edit",
  toothViewOnly: "Reading — tap «Edit» to record",
  toothNumbering: "Tooth numbering",
  toothNumberingHint: "Display only — records are stored in FDI.",
  toothHistory: "Timeline", // before a number
  toothHistoryEmpty: "No earlier entries",
};
