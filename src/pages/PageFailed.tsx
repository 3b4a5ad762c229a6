// Shows instead of a page that could not be loaded, or that failed while rendering, so that nobody sees a blank screen.
import { Component, type ReactNode, useLayoutEffect } from "react";
import styles from "./PageFailed.module.css";

export function PageFailed() {
  // remove the launch intro, which would cover this page for ever: the code that ends it has not loaded
  useLayoutEffect(() => document.querySelector("[data-app-intro-frame]")?.remove(), []);
  return (
    <main className={styles.page} data-page-failed="">
      <div lang="ar" dir="rtl">
        <h1>تعذّر فتح الصفحة</h1>
        <p>تأكّد من الاتصال بالإنترنت ثم أعد المحاولة.</p>
      </div>
      <div lang="en" dir="ltr">
        <h2>This page could not be opened</h2>
        <p>Check your connection and try again.</p>
      </div>
      <button type="button" data-btn="solid" onClick={() => location.reload()}>
        إعادة المحاولة · Try again
      </button>
    </main>
  );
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
