import { DestroyRef, inject, signal } from '@angular/core';
import { guard } from '../../app/core/busy';
import { StorageService } from '../../app/core/session';
import { IntegrationService } from '../../backend/integrations';

type Wanted = Parameters<IntegrationService['getIntegrationProvider']>[1];

/**
 * The outside service that the garage is linked to. People consent in another window, so it is looked up anew when they come back from
 * there. The page does it at each entry.
 */
export function linkedProvider(wanted: Wanted) {
  const backend = inject(IntegrationService);
  const storage = inject(StorageService);
  const provider = signal<string | undefined>(undefined);
  const lookUp = guard(async () => {
    provider.set((await backend.getIntegrationProvider(storage.get('GARAGE_INFO')!.garage_id, wanted)).provider);
  });
  const comeBack = () => void (document.visibilityState === 'visible' && lookUp());
  document.addEventListener('visibilitychange', comeBack);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', comeBack));
  return { provider: provider.asReadonly(), lookUp };
}
