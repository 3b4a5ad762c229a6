// The thread on which an archive is checked.
import { checkArchive } from "./check-archive.ts";
import { answerFromThread } from "./own-thread.ts";

answerFromThread(checkArchive);
