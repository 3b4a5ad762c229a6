// Runs before every file of browser tests. Many of their bookings are at fixed times of today, which would be over in the
// evening. So each file begins at 8:00 UTC, which is 11:00 in Baghdad, and the clock goes on from there.
const real = Date.now;
const ahead = new Date().setUTCHours(8, 0, 0, 0) - real();
const now = () => real() + ahead;

Date.now = now;
globalThis.Date = new Proxy(Date, {
  construct: (date, given, target) => Reflect.construct(date, given.length > 0 ? given : [now()], target),
});
