import { Component, ElementRef, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { continueIfStored } from '#core/backend/changed-meanwhile';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import type { GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { validateEmail } from '#core/words/validation';
import { CheckDirective } from '#shared/check.directive';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import { StartBackendService } from '#backend/start.service';
import { AccountService } from '#blocks/account/account.service';
import { UploadService } from '#blocks/files/upload.service';
import { phoneCodeText } from '#rules/customers/phone-number';
import { rolePicker } from '../dialogs';
import '../icons';
import { mergedRoles } from '../set-roles/role-rules';
import { createRequest, errorIn, garageUserForm, hasOtherRoles, newPassCode, updateRequest, USER_NAMES } from './garage-user-form';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { type NumberKind, PERCENT } from '#blocks/money/parse-number';

const NEW_USER: Partial<GarageUser> = { is_active: true };
const DEACTIVATION_WARNING = text("You are switching off your own account. You can't work here again until another owner switches it on.");
const KEPT_ROLES_NOTE = text('This person already works at another of your branches and keeps the roles set there.');

/** Adds a member of staff, or edits one and their roles. */
@Component({
  imports: [
    CheckDirective,
    FormsModule,
    HeaderComponent,
    NumberFieldDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonToggle,
  ],
  templateUrl: './register-garage-user.page.html',
  styleUrl: './register-garage-user.page.css',
})
export default class RegisterGarageUserPage {
  private readonly service = inject(StartBackendService);
  private readonly uploads = inject(UploadService);
  private readonly account = inject(AccountService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly page = pageRef<PageParams['RegisterGarageUserPage']>();
  readonly t = t;

  readonly user = signal(this.page.params.mode === 'EDIT' ? this.page.params.garage_user : undefined);
  /** Users can't change their own phone number: after a typing error they couldn't sign in to correct it. */
  readonly isSelf = !!this.user() && this.user()!.user_id === this.storage.get('GARAGE_USER_INFO')?.user_id;
  private readonly employer = {
    garage_id: this.storage.garage.garage_id,
    country_phone_code: this.user()?.country_phone_code || String(this.storage.get('SYSTEM_COUNTRY')!.phone_code),
    language_code: this.account.language.language_code,
  };
  private readonly phoneCode = this.employer.country_phone_code;
  readonly codeText = phoneCodeText(this.phoneCode);
  readonly edited = new EditedRecord(this.page, {
    initial: this.user() ?? NEW_USER,
    read: () => this.readStored(),
    toForm: garageUserForm,
    names: USER_NAMES,
    lists: { roles: { merge: mergedRoles } },
  });
  readonly form = this.edited.form;

  readonly isEmail = validateEmail;
  readonly DISCOUNT: NumberKind = { ...PERCENT, limitText: "A discount can't be above 100 %." };

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
  }

  ionViewWillEnter(): void {
    this.edited.refresh();
  }

  private async readStored(): Promise<Partial<GarageUser>> {
    const user = this.user();
    return user ? this.service.getGarageUserByUserId(user.user_id) : NEW_USER;
  }

  choosePicture = userAction(async () => {
    const picture = await this.uploads.pickPicture();
    const address = picture && (await this.uploads.upload(picture));
    if (address) this.edited.set({ profile_pic: address });
  });

  generatePassCode(): void {
    this.edited.set({ pass_code: newPassCode() });
  }

  setRoles = userAction(async () => {
    const roles = await this.dialogs.open(rolePicker, { roles: this.form().roles });
    if (roles) this.edited.set({ roles });
  });

  save = userAction(async () => {
    const latest = await this.edited.latest();
    const { updated_at } = latest;
    const form = this.form();
    const error = errorIn(form, this.phoneCode, latest);
    if (error) {
      showField(this.host, error.field);
      return this.util.presentToast(error.message);
    }
    if (this.isSelf && !form.is_active && !(await this.util.confirm('Are you sure?', DEACTIVATION_WARNING, 'Switch off', 'Cancel', true)))
      return;
    const user = this.user();
    const stored = await (user
      ? this.edited.trackSave(this.service.updateGarageUser({ ...updateRequest(form, user.user_id, this.employer), updated_at }))
      : continueIfStored(this.edited.trackSave(this.service.createGarageUser(createRequest(form, this.employer))), (first) =>
          this.continueEditing(first),
        ));
    // empties the form, so that a user who returns with the browser's Back button doesn't add the same person again
    this.edited.markSaved(user ? stored : NEW_USER);
    if (this.isSelf && !form.is_active) return this.account.leave();
    await this.navigation.push('MyGaragePage');
    await this.util.presentToast(user ? 'User updated successfully' : 'User created successfully', 'done');
    if (!user && hasOtherRoles(stored, form)) void this.util.alert('', KEPT_ROLES_NOTE);
    // users who have changed their own account continue with their new roles
    if (stored.user_id === this.storage.get('GARAGE_USER_INFO')?.user_id) await this.account.refresh();
  });

  private continueEditing(garage_user: GarageUser): void {
    this.user.set(garage_user);
    this.page.keep({ mode: 'EDIT', garage_user });
    this.edited.continueWith(garage_user);
  }
}
