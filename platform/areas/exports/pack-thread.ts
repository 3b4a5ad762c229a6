// The thread on which an export is packed.
import { answerFromThread } from "../../core/own-thread.ts";
import { pack } from "./pack.ts";

answerFromThread(pack);
