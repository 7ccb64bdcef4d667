import { inject, signal } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import { UtilService } from '#core/messages/util';

interface Naming {
  /** The id of the record that is renamed, or "new". */
  of: number | 'new';
  name: string;
  stored: string;
}

/** The name that the user is editing on a page, one at a time. It is kept across reloads. Call this in an injection context. */
export function injectNameEditor() {
  const util = inject(UtilService);
  const page = pageRef<{ typed: Naming }>();
  const naming = signal<Naming | undefined>(page.params.typed);
  keepTyped(page, naming);
  askBeforeLeaving(async () => {
    const { name, stored } = naming() ?? {};
    return name === stored || util.confirmLoss();
  });
  return {
    of: () => naming()?.of,
    name: () => naming()?.name ?? '',
    begin: (of: Naming['of'], stored = '') => naming.set({ of, name: stored, stored }),
    type: (name: string) => naming.update((item) => item && { ...item, name }),
    end: () => naming.set(undefined),
  };
}
