import { booleanAttribute, Component, computed, ElementRef, inject, input, viewChild } from '@angular/core';
import { FormsModule, NgModel } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { ScanService } from '#shared/scan-code/scan.service';
import { showField } from '#shared/show-field';
import type { PartType } from '#backend/value-types';
import { manufacturerPicker } from '#blocks/catalogue/dialogs';
import { PictureFieldComponent } from '#blocks/files/picture-field.component';
import type { FormFields } from '#rules/catalogue/form-fields';
import { ApplicableVehiclesComponent } from '../applicable-vehicles.component';
import { CategoryFieldComponent } from '../category-field.component';
import './icons';
import { OpeningStockComponent } from './opening-stock.component';
import type { PartFormModel } from './part-form-model';

/** The fields of a part. Those for prices differ by page and are passed as content. */
@Component({
  selector: 'app-part-fields',
  imports: [
    ApplicableVehiclesComponent,
    CategoryFieldComponent,
    FormsModule,
    OpeningStockComponent,
    PictureFieldComponent,
    IonButton,
    IonCard,
    IonIcon,
    IonInput,
    IonItem,
    IonRadio,
    IonRadioGroup,
    IonSelect,
    IonSelectOption,
  ],
  templateUrl: './part-fields.component.html',
})
export class PartFieldsComponent implements FormFields {
  private readonly dialogs = inject(DialogService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly scanner = inject(ScanService);
  readonly t = t;

  readonly model = input.required<PartFormModel>();
  readonly canScan = input(false, { transform: booleanAttribute });
  /** The dialog in which the manufacturer is chosen. */
  readonly manufacturers = input(manufacturerPicker);

  private readonly picture = viewChild.required(PictureFieldComponent);
  private readonly name = viewChild.required<NgModel>('name');
  readonly form = computed(() => this.model().form());
  /** Whether only the head office can change name, number and category. */
  readonly isRestricted = computed(() => !!this.model().stored()?.part.edit_restricted_from_app);
  /** Includes the stored unit, which may have been removed from the list. */
  readonly units = computed(() =>
    [
      ...new Set([
        ...this.model()
          .units()
          .map(({ unit_name }) => unit_name),
        this.form().unit,
      ]),
    ].filter(Boolean),
  );
  readonly types: { value: PartType; label: string }[] = [
    { value: 'PART', label: text('Spare part') },
    { value: 'TYRE', label: text('Tyre') },
    { value: 'BATTERY', label: text('Battery') },
  ];

  scan = userAction(async () => {
    const part_number = await this.scanner.scan();
    if (part_number) this.model().set({ part_number });
  });

  chooseManufacturer = userAction(async () => {
    const manufacturer = await this.dialogs.open(this.manufacturers(), { selected: this.form().manufacturer });
    if (manufacturer) this.model().set({ manufacturer });
  });

  show(field: string): void {
    showField(this.host, field);
    if (field === 'part_name') this.name().control.markAsTouched();
  }

  settled(): Promise<unknown> {
    return this.picture().settled();
  }
}
