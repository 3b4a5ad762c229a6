// The thread on which an export is packed.
import { answerFromThread } from "./own-thread.ts";
import { pack } from "./pack.ts";

answerFromThread(pack);
