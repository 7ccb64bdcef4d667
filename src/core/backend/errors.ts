import { ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { ReportedError } from './busy';
import { errorText, SESSION_ENDS } from './error-text';
import { DIALOGS } from '#core/screen/focus';
import { isNotFetched } from '#core/pages/missing-file';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';

/** Why a request failed. Without a status no answer came. */
export interface Reason {
  status: number;
  body?: unknown;
  /** The one that the request carried. */
  token?: string;
}

@Injectable({ providedIn: 'root' })
export class ErrorHandlerService {
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly injector = inject(Injector);

  async handleError({ status, body, token }: Reason): Promise<void> {
    const text = errorText(body, status);
    const expired = SESSION_ENDS.includes(text);
    // an answer to a former session doesn't end the present one
    if (expired && token !== this.storage.get('AUTH_INFO')?.access_token) return;
    const told = this.util.presentToast(text);
    if (!expired) return told;
    // whoever loads the app again meanwhile finds it signed out
    this.storage.clearAll();
    await told;
    const navigation = this.injector.get(NavigationService);
    // a sign-in page whose own questions are refused would open itself again without end
    if (navigation.isAt('GlobalSigninPage')) return;
    // what stands over the page would cover the sign-in, and so would its question about what was typed
    for (const dialog of document.querySelectorAll<HTMLIonModalElement>(DIALOGS)) void dialog.dismiss(undefined, 'handler');
    await navigation.setRoot('GlobalSigninPage');
  }
}

/** What browsers say when a watched element gets another size while they tell of the first. It comes to nothing. */
const SIZED_AGAIN = /ResizeObserver loop/;

/** Writes down what went wrong unforeseen. What the user was told about is none of that. */
export class FaultHandler extends ErrorHandler {
  private readonly injector = inject(Injector);

  override handleError(error: unknown): void {
    if (error instanceof ReportedError || SIZED_AGAIN.test(String(error))) return;
    if (isNotFetched(error)) void this.injector.get(UtilService).presentToast(errorText(undefined));
    else super.handleError(error);
  }
}
