// Runs before every file of browser tests. The browser gives a test's page the focus at any time, and the app would take that for
// somebody who comes back and would read everything again. Tests say themselves when somebody does.
const ignoreBrowser = (event: Event) => {
  if (event.isTrusted && event.target === window) event.stopImmediatePropagation();
};
window.addEventListener("focus", ignoreBrowser, { capture: true });
