// Opens a stored report: a PDF in a new tab, any other file as a download, or whatever the app around the pages has.

export class ReportOpenError extends Error {
  override name = "ReportOpenError";
  readonly status: number;
  /** The HTTP status of a refused read, 415 for another type of file than expected, 0 for all else. */
  constructor(status: number, message: string, options?: ErrorOptions) {
    super(message, options);
    this.status = status;
  }
}

/** To be called in the click itself: later a browser opens no tab. */
export async function openReport(
  _url: string,
  _filename: string,
  _chooserTitle: string,
  _contentType = "application/pdf",
): Promise<{ seam: string; cancelled: boolean }> {
  throw new Error("not built yet");
}
