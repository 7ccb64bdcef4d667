import { inject, signal } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import { UtilService } from '#core/messages/util';

interface Naming {
  /** What gets the name: the id of something stored, or what is to come. */
  of: number | 'new';
  name: string;
  stored: string;
}

/** The one name of a page that somebody is changing. It outlives a reload. Must be called where the page is built. */
export function nameInHand() {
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
