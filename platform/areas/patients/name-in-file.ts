// A patient's name for the names of their files.
import type { Patient } from "../../../src/data/records/patients.ts";

/** Nobody can read a longer one, and the headers of an answer have a limit. */
const LONGEST = 100;

/** The app reads only Latin letters and digits of a file's name, so an Arabic name alone wouldn't tell two files apart. */
export const nameInFile = ({ fullName, fullNameAr, mobilePhone }: Patient): string =>
  (/[a-z]/i.test(fullName) ? fullName : `${fullName || fullNameAr} ${mobilePhone}`).slice(0, LONGEST).trim();
