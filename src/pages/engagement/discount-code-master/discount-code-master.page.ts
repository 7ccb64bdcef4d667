import { Component, computed, ElementRef, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction, ReportedError } from '#core/backend/busy';
import { continueIfStored } from '#core/backend/changed-meanwhile';
import { garageToday } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { showField } from '#shared/show-field';
import { type DiscountCode, DiscountCodeService } from '#backend/discounts';
import { WEEKDAYS } from '#rules/appointments/working-days';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { customerPicker } from '#blocks/customers/dialogs';
import '../icons';
import { codeError, usageError } from './code-errors';
import {
  CODE_LISTS,
  CODE_NAMES,
  givesCashback,
  givesDiscount,
  newCode,
  storedCode,
  withFree,
  withKind,
  withLifetime,
  withUnlimited,
  type CodeForm,
  type CodeKind,
} from './code-form';
import { codeNames } from './code-names';
import { codeRequest } from './code-request';
import { CashbackPartComponent } from './cashback-part.component';
import { DiscountPartComponent } from './discount-part.component';
import { NamedRowsComponent } from './named-rows.component';
import { RuleItemComponent } from './rule-item.component';
import { WHOLE } from '#blocks/money/parse-number';

const KINDS: { kind: CodeKind; label: string }[] = [
  { kind: 'FIXED', label: text('Fixed discount') },
  { kind: 'CONDITION', label: text('Buy and get') },
  { kind: 'LOYALTY', label: text('Loyalty cashback') },
];

/** Creates a discount code, or edits a stored one. */
@Component({
  imports: [
    CashbackPartComponent,
    DayFieldComponent,
    DiscountPartComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    NamedRowsComponent,
    NumberFieldDirective,
    RuleItemComponent,
    IonButton,
    IonCard,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonInput,
    IonItem,
    IonSegment,
    IonSegmentButton,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    IonToggle,
  ],
  templateUrl: './discount-code-master.page.html',
})
export default class DiscountCodeMasterPage {
  private readonly codes = inject(DiscountCodeService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly garage = inject(StorageService).garage;
  private readonly findNames = codeNames();
  private readonly page = pageRef<PageParams['DiscountCodeMasterPage']>();
  readonly t = t;
  readonly WHOLE = WHOLE;
  readonly KINDS = KINDS;
  readonly WEEKDAYS = WEEKDAYS;

  readonly storedId = signal(this.page.params.editDiscountMetadata?.discount_code_id);
  get today(): string {
    return garageToday(this.garage.time_zone);
  }
  readonly edited = new EditedRecord(this.page, {
    initial: newCode(this.today),
    read: () => this.read(),
    toForm: (form: CodeForm) => form,
    names: CODE_NAMES,
    lists: CODE_LISTS,
  });
  readonly form = this.edited.form;
  /**
   * The stored code as a list with one row. The form is hidden until it is loaded, because saving an empty form would overwrite the code.
   */
  readonly stored = singlePageList(async () => [await this.edited.load()]);
  readonly isReady = computed(() => !this.storedId() || !!this.stored.rows().length);

  readonly givesDiscount = computed(() => givesDiscount(this.form()));
  readonly givesCashback = computed(() => givesCashback(this.form()) || this.form().kind === 'COUPON');
  readonly usageError = computed(() => usageError(this.form()));
  /** The last entered code, if it already exists. */
  private readonly takenCode = signal('');
  /** The last code that was sent from this page. If it exists, it is this one, even if the response was lost. */
  private sentCode = '';

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
  }

  ionViewWillEnter(): void {
    if (this.storedId()) void this.stored.reload({ keepRows: true });
  }

  private async read(): Promise<CodeForm> {
    const storedId = this.storedId();
    if (!storedId) return newCode(this.today);
    const { garage_id, group_id, time_zone } = this.garage;
    const { discount_code_responses } = await this.codes.getPromotionCodeFromPromotoinId(garage_id, storedId, group_id);
    const [code] = discount_code_responses;
    if (code) return storedCode(code, await this.findNames(code), time_zone);
    await this.util.presentToast('Promotion code not found');
    throw new ReportedError('The code is gone', 404);
  }

  set(changes: Partial<CodeForm>): void {
    this.edited.set(changes);
  }
  setKind(kind: CodeKind): void {
    if (kind !== this.form().kind) this.set(withKind(this.form(), kind));
  }
  setLifetime(isSet: boolean): void {
    this.set(withLifetime(this.form(), isSet, this.today));
  }
  setUnlimited(isSet: boolean): void {
    this.set(withUnlimited(this.form(), isSet));
  }
  setFree(isSet: boolean): void {
    this.set(withFree(this.form(), isSet));
  }

  setEnd(valid_till: string | null | undefined): void {
    const { valid_from } = this.form();
    if (!valid_from) return void this.util.presentToast('Please select valid from date to continue');
    if (!valid_till || valid_till >= valid_from) return this.set({ valid_till: valid_till ?? null });
    const { valid_till: today } = withLifetime(this.form(), false, this.today);
    this.set({ valid_from: today, valid_till: today });
    void this.util.presentToast('From date cannot be greater than to date');
  }

  /** Converts the code to capital letters and checks whether it already exists. */
  checkCode = userAction(async () => {
    const code = this.form().discount_code.trim().toUpperCase();
    this.set({ discount_code: code });
    if (!code || this.storedId() || code === this.sentCode) return;
    this.takenCode.set('');
    const existing = await this.codes.validateDiscountCode(code, this.garage.garage_id);
    // the code may have been saved before this response arrived
    if (!existing.discount_code || code === this.sentCode) return;
    this.takenCode.set(code);
    await this.util.presentToast('This discount code already exists');
  });

  chooseCustomers = userAction(async () => {
    const selectedCustomers = this.form().customers.map(({ id, name }) => ({ user_id: id, display_name: name }));
    const chosen = await this.dialogs.open(customerPicker, { isSelectMultipleCustomer: true, selectedCustomers });
    if (chosen) this.set({ customers: chosen.map(({ user_id, display_name }) => ({ id: user_id, name: display_name })) });
  });

  save = userAction(async () => {
    const storedId = this.storedId();
    if (storedId) await this.edited.latest();
    const form = this.form();
    const error = codeError(form, storedId ? undefined : this.today) ?? this.takenError();
    if (error) {
      showField(this.host, error.field);
      return this.util.presentToast(error.message);
    }
    await (storedId
      ? this.edited.trackSave(this.update(storedId, form))
      : continueIfStored(this.edited.trackSave(this.create(form)), (first) => this.continueEditing(first)));
    this.edited.markSaved(storedId ? form : newCode(this.today));
    this.page.close();
    const updated = form.kind === 'COUPON' ? 'Discount master updated successfully' : 'Discount code updated successfully';
    await this.util.presentToast(storedId ? updated : 'Promotion code successfully generated', 'done');
  });

  private takenError() {
    const isTaken = !!this.takenCode() && this.takenCode() === this.form().discount_code.trim().toUpperCase();
    return isTaken ? { field: 'discount_code', message: text('This discount code already exists') } : undefined;
  }

  private create(form: CodeForm): Promise<DiscountCode> {
    const request = codeRequest(form, this.garage);
    this.sentCode = request.discount_code;
    return this.codes.createPromotionCode(request);
  }

  private update(discount_code_id: number, form: CodeForm): Promise<DiscountCode> {
    const request = codeRequest(form, this.garage);
    return form.kind === 'COUPON'
      ? this.codes.updateDiscountCode({ ...request, discount_code_id })
      : this.codes.updatePromotionCode(discount_code_id, request);
  }

  private async continueEditing({ discount_code_id }: DiscountCode): Promise<void> {
    this.storedId.set(discount_code_id);
    this.page.keep({ editDiscountMetadata: { discount_code_id: discount_code_id! } });
    await this.stored.reload();
  }
}
