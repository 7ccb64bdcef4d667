import { inject, Injectable, Injector, type Type } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import type { ModalOptions } from '@ionic/angular';
import { beginIn } from '#core/screen/begin-in';
import { idle } from '#core/screen/idle';
import { fetchCode, mayStartAnew } from './missing-file';
import { GIVEN, type PageRef } from './navigation';

export interface DialogOpener<In extends object, Out> {
  load: () => Promise<{ default: Type<{ page: PageRef<In, Out> }> }>;
  look?: Partial<ModalOptions>;
}

/** Declares a dialog: its types come from its class, its code only when it opens. */
export const dialog = <In extends object, Out>(
  load: DialogOpener<In, Out>['load'],
  look?: Partial<ModalOptions>,
): DialogOpener<In, Out> => ({
  load,
  look,
});

const FIELDS = 'input:not([type="checkbox"], [type="radio"], [readonly], :disabled), textarea:not([readonly], :disabled)';

/** A search begins by itself, and not where something is sought already. */
function firstField(dialog: HTMLElement): HTMLElement | undefined {
  const first = [...dialog.querySelectorAll<HTMLElement>(FIELDS)].find((field) => field.checkVisibility());
  return first?.matches('[type="search"]') ? undefined : first;
}

/**
 * A dialog may also miss a file that its own code asks for, or belong to a former version of the app: only a new start brings these. The
 * page keeps what was typed, a dialog that stands on it wouldn't.
 */
async function startPageAnew(error: unknown): Promise<never> {
  if (document.querySelector('ion-modal') || !(await mayStartAnew(error))) throw error;
  location.reload();
  return new Promise(() => undefined);
}

@Injectable({ providedIn: 'root' })
export class DialogService {
  private readonly modals = inject(ModalController);
  private readonly parent = inject(Injector);

  /** Fetches the code of dialogs that must open without a connection, too. */
  async prepare(...dialogs: { load: () => Promise<unknown> }[]): Promise<void> {
    for (const { load } of dialogs) {
      await idle();
      await load().catch(() => undefined);
    }
  }

  /** The dialog's result, undefined when it was closed without one. */
  async open<In extends object, Out>({ load, look }: DialogOpener<In, Out>, params: In): Promise<Out | undefined> {
    const injector = Injector.create({ parent: this.parent, providers: [{ provide: GIVEN, useValue: params }] });
    const { default: component } = await fetchCode(load).catch(startPageAnew);
    const modal = await this.modals.create({ ...look, component, injector });
    beginIn(modal, () => firstField(modal));
    await modal.present();
    return (await modal.onWillDismiss<Out>()).data;
  }
}
