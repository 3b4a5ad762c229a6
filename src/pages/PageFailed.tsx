// Shows instead of a page that could not be loaded, or that failed while rendering, so that nobody sees a blank screen.
import { Component, type ReactNode, useLayoutEffect } from "react";
import { showPageFailed } from "../shell/boot/page-failed.ts";
import { reloadPage } from "../shell/boot/reload-page.ts";

export function PageFailed() {
  useLayoutEffect(() => {
    // It would cover the next page for ever: the code that ends it has not loaded.
    document.querySelector("[data-app-intro-frame]")?.remove();
    return showPageFailed(reloadPage);
  }, []);
  return null;
}

export class PageGuard extends Component<{ children: ReactNode }, { broken: boolean }> {
  override state = { broken: false };

  static getDerivedStateFromError() {
    return { broken: true };
  }

  override render() {
    return this.state.broken ? <PageFailed /> : this.props.children;
  }
}
