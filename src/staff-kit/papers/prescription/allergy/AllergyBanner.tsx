type AllergyBannerProps = {
  /** On the patient's file; undefined until that is read. */
  stored: string | undefined;
  /** On the paper. */
  text: string;
  onChange: (text: string) => void;
  /** Names of the medicines, and the text of further ones. */
  prescribed: string[];
};

export function AllergyBanner({ text }: AllergyBannerProps) {
  return <p>{text}</p>;
}
