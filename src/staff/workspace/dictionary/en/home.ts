// The texts of the home screen.
import { counted } from "../../../../data/tables/counted.ts";

/**
 * Built once when the module loads and then called by homeAlertsWindowLede, which needs it as a
 * function of a number. It stays outside the exported object, so screens reach this wording only
 * through that member.
 */
const itemsNeedingAttention = counted("en", {
  one: "1 item needing attention",
  other: "{n} items needing attention",
});
/**
 * Kept apart from notificationCount because the two numbers in one sentence can need different
 * forms, as in "1 row · 4 notifications".
 */
const rowCount = counted("en", { one: "1 row", other: "{n} rows" });
/**
 * The second half of the two-number sentence. It picks its own form from its own number, whatever
 * the row count is.
 */
const notificationCount = counted("en", { one: "1 notification", other: "{n} notifications" });

/**
 * Gathers the wording of the home screen, with functions wherever a number, a time or a name
 * stands inside the sentence. Numbers whose noun changes go through counted, the others through
 * plain templates. Times and names are inserted exactly as they are passed, so they must already
 * be in the form that people should read.
 */
export const home = {
  home: "Home",
  homeHighlightsEyebrow: "Highlights",
  homeRequestsWaiting: counted("en", {
    one: "1 booking request waiting for approval",
    other: "{n} booking requests waiting for approval",
  }),
  homeRequestsOpen: "Review",
  homeComingUp: "Coming up",
  homeNoneArrived: "No one has arrived yet.",
  homeAllClear: "All clear.",
  homeNoUpcoming: "No upcoming bookings.",
  homeTodayWord: "Today",
  homeDayTotal: counted("en", { one: "1 booking", other: "{n} bookings" }),
  // No singular form is needed: 1 gives "1 arrived" and 5 gives "5 arrived". Zero gives "0
  // arrived", while homeNoneArrived has the full sentence for that case.
  homeDayArrived: (n: number) => `${n} arrived`,
  homeNextUp: "Next", // before a time and a name
  homeDetailInBoard: "Details in the Today panel",
  homeDetailInDayList: "Details in the day list",
  homeShowAlerts: "Show alerts",
  homeHideAlerts: "Hide alerts",
  // The number stands in brackets after the words, so the wording fits any number: 12 gives "See
  // all (12)".
  homeSeeAllAlerts: (n: number) => `See all (${n})`,
  homeAlertRepeat: counted("en", { one: "Repeated once", other: "Repeated {n} times" }),
  homeAlertsWindowTitle: "All alerts",
  // Equal numbers would only say the same thing twice, so they become one: 3 and 3 give "3 items
  // needing attention". Different numbers are both shown, rows first: 2 and 5 give "2 rows · 5
  // notifications". Swapped arguments still compile and would put each number before the wrong
  // noun.
  homeAlertsWindowLede: (rows: number, notifications: number) =>
    rows === notifications
      ? itemsNeedingAttention(rows)
      : `${rowCount(rows)} · ${notificationCount(notifications)}`,
  homeOpenSource: "Open",
  homeOpenChat: "Open chat",
  homeOpenRequests: "Open requests",
  homeOpenBooking: "Open booking",
  homeNoSource: "No linked screen — read it here.",
  homeCompleted: "Finished",
  homeNoneCompleted: "No visits finished yet.",
  homeFinishVisit: "Finish visit",
  // Adds 's to whatever name is passed, so "Sara" gives "Finish Sara's visit". An empty name would
  // leave "Finish 's visit", so the caller needs a name or some word in its place.
  homeFinishVisitOf: (name: string) => `Finish ${name}'s visit`,
  homeFinishOffline: "Finishing a visit needs a connection. Try again once you are back online.",
  homeFinishFailed: "Could not finish this visit.",
  homeCanceledBox: "Canceled",
  homePostponedBox: "Rescheduled",
  homeNoCancellations: "No cancellations today.",
  homeNoPostponements: "No reschedules today.",
  // Expects a time that is already formatted, such as "10:15". Where there is no time to pass,
  // homeNoStamp gives a text that needs none.
  homeCanceledAt: (time: string) => `Canceled ${time}`,
  // The old time of a moved booking. With homeMovedTo it makes a pair: "Was 10:00" and "Now
  // 12:30".
  homeMovedFrom: (time: string) => `Was ${time}`,
  // The new time in that pair. Both functions take one string, so passing the old time here
  // compiles and reverses the meaning.
  homeMovedTo: (time: string) => `Now ${time}`,
  // Says when the move happened, unlike the two above, which say what the booking's time was and
  // is.
  homeMovedOn: (time: string) => `Moved ${time}`,
  homeNoStamp: "Time not recorded",
  homeCancelReason: "Reason", // before ": " and the reason
  homePostponedPartial: "Partial view — the older postponements could not be read.",
  resNoChartCta: "Choose or create the file",
  linkChartDone: "File created and linked — the visit is on the dentist’s board",
  linkChartFailed: "Could not create the file. The arrival is unchanged — try again.",
  linkChartNoPhone: "This booking has no phone number, so no file can be matched or created from it.",
  filesUnread: "The clinic’s files can’t be read",
  // The number is inserted without rounding, so it has to be whole years already. Zero gives "Age
  // 0", and an unknown age has no form here.
  patientAge: (years: number) => `Age ${years}`,
};
