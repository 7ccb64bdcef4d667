import { inject, Injectable, Injector, type Type } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import type { ModalOptions } from '@ionic/angular';
import { focusWhenShown } from '#core/screen/focus-when-shown';
import { idle } from '#core/screen/idle';
import { fetchCode, mayReload } from './missing-file';
import { DIALOG_PARAMS, type PageRef } from './navigation';

export interface DialogOpener<In extends object, Out> {
  load: () => Promise<{ default: Type<{ page: PageRef<In, Out> }> }>;
  look?: Partial<ModalOptions>;
}

/** Declares a dialog. The types are taken from its class; its code is loaded when it opens. */
export const dialog = <In extends object, Out>(
  load: DialogOpener<In, Out>['load'],
  look?: Partial<ModalOptions>,
): DialogOpener<In, Out> => ({
  load,
  look,
});

const FIELDS = 'input:not([type="checkbox"], [type="radio"], [readonly], :disabled), textarea:not([readonly], :disabled)';

/** The field that gets the focus: the first one, unless it is a search field. Those set the focus themselves. */
function firstField(dialog: HTMLElement): HTMLElement | undefined {
  const first = [...dialog.querySelectorAll<HTMLElement>(FIELDS)].find((field) => field.checkVisibility());
  return first?.matches('[type="search"]') ? undefined : first;
}

/**
 * Reloads the app if a dialog's code can't be loaded any other way, for example after an update. Not while another dialog is open: a page
 * keeps its input during a reload, a dialog loses it.
 */
async function reloadApp(error: unknown): Promise<never> {
  if (document.querySelector('ion-modal') || !(await mayReload(error))) throw error;
  location.reload();
  return new Promise(() => undefined);
}

@Injectable({ providedIn: 'root' })
export class DialogService {
  private readonly modals = inject(ModalController);
  private readonly parent = inject(Injector);

  /** Loads the code of dialogs in advance, so that they can also be opened offline. */
  async prepare(...dialogs: { load: () => Promise<unknown> }[]): Promise<void> {
    for (const { load } of dialogs) {
      await idle();
      await load().catch(() => undefined);
    }
  }

  /** Opens a dialog and returns its result, or undefined if the user closed it without one. */
  async open<In extends object, Out>({ load, look }: DialogOpener<In, Out>, params: In): Promise<Out | undefined> {
    const injector = Injector.create({ parent: this.parent, providers: [{ provide: DIALOG_PARAMS, useValue: params }] });
    const { default: component } = await fetchCode(load).catch(reloadApp);
    const modal = await this.modals.create({ ...look, component, injector });
    focusWhenShown(modal, () => firstField(modal));
    await modal.present();
    return (await modal.onWillDismiss<Out>()).data;
  }
}
