import { ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { ReportedError } from './busy';
import { errorText, SESSION_ENDS } from './error-text';
import { DIALOGS } from '#core/screen/focus';
import { isLoadError } from '#core/pages/missing-file';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';

/** Why a request failed. The status is 0 if no response came. */
export interface RequestFailure {
  status: number;
  body?: unknown;
  /** The token that was sent with the request. */
  token?: string;
}

@Injectable({ providedIn: 'root' })
export class ErrorHandlerService {
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly injector = inject(Injector);

  async handleError({ status, body, token }: RequestFailure): Promise<void> {
    const text = errorText(body, status);
    const expired = SESSION_ENDS.includes(text);
    // a late response to a previous session doesn't end the current one
    if (expired && token !== this.storage.get('AUTH_INFO')?.access_token) return;
    const toast = this.util.presentToast(text);
    if (!expired) return toast;
    // before waiting for the toast, so that the user is signed out even after a reload
    this.storage.clearAll();
    await toast;
    const navigation = this.injector.get(NavigationService);
    // otherwise a refused request of the sign-in page would open that page again and again
    if (navigation.isAt('GlobalSigninPage')) return;
    // dialogs would cover the sign-in page, and so would their question about unsaved input
    for (const dialog of document.querySelectorAll<HTMLIonModalElement>(DIALOGS)) void dialog.dismiss(undefined, 'handler');
    await navigation.setRoot('GlobalSigninPage');
  }
}

/** Browsers report this if an element changes its size while its observers are being notified. It is harmless. */
const RESIZE_LOOP = /ResizeObserver loop/;

/**
 * Logs unexpected errors, except those that the user has already been told about. If code can't be loaded, the user is told to check the
 * connection.
 */
export class UnexpectedErrorHandler extends ErrorHandler {
  private readonly injector = inject(Injector);

  override handleError(error: unknown): void {
    if (error instanceof ReportedError || RESIZE_LOOP.test(String(error))) return;
    if (isLoadError(error)) void this.injector.get(UtilService).presentToast(errorText(undefined));
    else super.handleError(error);
  }
}
