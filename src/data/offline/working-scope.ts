import { currentScope, type OfflineScope, scopeWithoutNetwork } from "./scope.ts";

/**
 * The scope whose copies this page reads and for which it queues. Before the server has named one to this page, it is
 * the remembered one of the account that is signed in.
 */
export const workingScope = (): OfflineScope | null => currentScope() ?? scopeWithoutNetwork();
