// A file that is dropped where nothing takes it would open in place of the app, and what somebody was typing would be lost.

function stay(event: DragEvent): void {
  if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "none";
}

export function refuseStrayFiles(): void {
  window.addEventListener("dragover", stay);
  window.addEventListener("drop", stay);
}
