import { ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { ReportedError } from './busy';
import { errorText, SESSION_EXPIRED } from './error-text';
import { NavigationService } from './navigation';
import { StorageService } from './session';
import { UtilService } from './util';

@Injectable({ providedIn: 'root' })
export class ErrorHandlerService {
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly injector = inject(Injector);

  /** `token`: the one that the failed request carried. An answer to a former session doesn't end the present one. */
  async handleError(body: unknown, token?: string): Promise<void> {
    const text = errorText(body);
    const expired = text === SESSION_EXPIRED;
    if (expired && token !== this.storage.get('AUTH_INFO')?.access_token) return;
    await this.util.presentToast(text);
    if (!expired) return;
    this.storage.clearAll();
    await this.injector.get(NavigationService).setRoot('GlobalSigninPage');
  }
}

/** Writes down what went wrong unforeseen. What the user was told about is none of that. */
export class FaultHandler extends ErrorHandler {
  override handleError(error: unknown): void {
    if (!(error instanceof ReportedError)) super.handleError(error);
  }
}
