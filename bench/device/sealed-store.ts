// The floor for values kept on the device: one store and one connection, each value sealed under a key that no code can
// read.
type Row = { iv: Uint8Array<ArrayBuffer>; sealed: ArrayBuffer };

export async function openSealedStore() {
  const usages: KeyUsage[] = ["encrypt", "decrypt"];
  // The key cannot be exported and is stored nowhere, so the values can be read only through the
  // object returned here.
  const key = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, usages);
  const opening = indexedDB.open("floor");
  // Runs only when the database does not exist yet. put gives no key to add, so the store numbers
  // the values itself.
  opening.onupgradeneeded = () => opening.result.createObjectStore("values", { autoIncrement: true });
  const db = await answerOf(opening);

  return {
    /** Answers the value's key once it is stored. */
    async put(value: unknown): Promise<IDBValidKey> {
      // AES-GCM must not use an iv twice under one key, so each value gets a new one, kept beside
      // the sealed bytes.
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const text = new TextEncoder().encode(JSON.stringify(value));
      const sealed = await crypto.subtle.encrypt({ name: "AES-GCM", iv }, key, text);
      // Opened only after the encrypting: a transaction commits itself once it has no requests
      // left, so it would not outlast that await.
      const tx = db.transaction("values", "readwrite");
      const stored = new Promise((resolve, reject) => {
        tx.oncomplete = resolve;
        tx.onabort = () => reject(tx.error);
      });
      const place = await answerOf(tx.objectStore("values").add({ iv, sealed } satisfies Row));
      // The add can succeed and the transaction still abort, so put waits for the commit.
      await stored;
      return place;
    },

    async get(place: IDBValidKey): Promise<unknown> {
      const { iv, sealed }: Row = await answerOf(db.transaction("values").objectStore("values").get(place));
      const text = await crypto.subtle.decrypt({ name: "AES-GCM", iv }, key, sealed);
      return JSON.parse(new TextDecoder().decode(text));
    },
  };
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
