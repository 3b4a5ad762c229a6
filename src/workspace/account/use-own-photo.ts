// The signed-in person's photo, which the header and the account drawer show.

export type OwnPhoto = {
  /** For an image element; null when there is none. */
  url: string | null;
  busy: boolean;
  upload: (file: File) => void;
  remove: () => void;
};

export const useOwnPhoto = (): OwnPhoto => ({ url: null, busy: false, upload: () => {}, remove: () => {} });
