import { computed, DestroyRef, inject, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { IntegrationService } from '#backend/integrations';

/** The accounting services, of which a garage uses one at most. */
const ACCOUNTING: Partial<Record<string, string>> = { XERO: 'Xero', QUICKBOOK: 'QuickBooks' };

type Wanted = Parameters<IntegrationService['getIntegrationProvider']>[1];

/**
 * The outside service that the garage is linked to. People consent in another window, so it is looked up anew when they come back from
 * there. The page does it at each entry.
 */
export function linkedProvider(wanted: Wanted) {
  const backend = inject(IntegrationService);
  const storage = inject(StorageService);
  const provider = signal<string | undefined>(undefined);
  const lookUp = userAction(async () => {
    provider.set((await backend.getIntegrationProvider(storage.garage.garage_id, wanted)).provider);
  });
  const comeBack = () => void (document.visibilityState === 'visible' && lookUp());
  document.addEventListener('visibilitychange', comeBack);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', comeBack));
  /** The name of another service that has to be given up first. */
  const other = computed(() => (provider() === wanted ? undefined : ACCOUNTING[provider() ?? '']));
  return { provider: provider.asReadonly(), other, lookUp };
}
