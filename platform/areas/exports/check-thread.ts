// The thread on which an archive is checked.
import { answerFromThread } from "../../core/own-thread.ts";
import { checkArchive } from "./check-archive.ts";

answerFromThread(checkArchive);
