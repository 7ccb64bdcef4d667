import { computed, DestroyRef, inject, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { IntegrationService } from '#backend/integrations';

/** The accounting services. A garage can use only one of them. */
const ACCOUNTING: Partial<Record<string, string>> = { XERO: 'Xero', QUICKBOOK: 'QuickBooks' };

type ProviderName = Parameters<IntegrationService['getIntegrationProvider']>[1];

/**
 * The external service that the garage is connected to. The user gives their consent in another window, so it is loaded again when they
 * come back from there. The page has to call `lookUp` when it is entered.
 */
export function linkedProvider(requestedProvider: ProviderName) {
  const backend = inject(IntegrationService);
  const storage = inject(StorageService);
  const provider = signal<string | undefined>(undefined);
  const lookUp = userAction(async () => {
    provider.set((await backend.getIntegrationProvider(storage.garage.garage_id, requestedProvider)).provider);
  });
  const refreshWhenVisible = () => void (document.visibilityState === 'visible' && lookUp());
  document.addEventListener('visibilitychange', refreshWhenVisible);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', refreshWhenVisible));
  /** The name of another accounting service, which has to be disconnected first. */
  const other = computed(() => (provider() === requestedProvider ? undefined : ACCOUNTING[provider() ?? '']));
  return { provider: provider.asReadonly(), other, lookUp };
}
