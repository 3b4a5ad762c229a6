/**
 * Print styles for a paper of several pages. Loose pages get mixed up, so those after the first say whose they are and have a
 * number. Each text keeps its own direction.
 */
export const laterPages = (...texts: string[]): string => `
  @page {
    @bottom-center {
      content: ${JSON.stringify(texts.map((text) => `\u2068${text}\u2069 · `).join(""))} counter(page) " / " counter(pages);
      color: #4a524d;
      font: 8pt "Hanken Grotesk", "IBM Plex Sans Arabic", sans-serif;
    }
  }
  @page :first {
    @bottom-center { content: none; }
  }`;
