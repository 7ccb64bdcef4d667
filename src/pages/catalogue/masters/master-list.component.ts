import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input, model, output, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { type ColumnOrder, type Columns, sortRows } from '#shared/columns';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import { CellDirective, RowEndDirective, TableComponent } from '#shared/table.component';
import type { PartRecord, ServiceMaster } from '#backend/catalogue';
import type { ItemType, PartType } from '#backend/value-types';
import { AmountComponent } from '#blocks/money/amount.component';
import './icons';
import { Masters } from './masters';

const TYPES: Record<PartType, string> = { PART: text('Part'), TYRE: text('Tyre'), BATTERY: text('Battery') };

/**
 * Lists services and parts, with a search and the actions for each row. Pages add their buttons as content: those with the attribute `bar`
 * are shown in the header, those with `tool` next to the search.
 */
@Component({
  selector: 'app-master-list',
  imports: [
    AmountComponent,
    CellDirective,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    NgTemplateOutlet,
    RowEndDirective,
    SearchBarComponent,
    TableComponent,
    IonButtons,
    IonContent,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
  ],
  styles: ':host { display: contents }',
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './master-list.component.html',
})
export class MasterListComponent {
  readonly masters = inject(Masters);
  readonly t = t;

  readonly heading = input.required<string>();
  readonly types: { type: ItemType; title: string }[] = [
    { type: 'SERVICE', title: text('Services') },
    { type: 'PART', title: text('Parts') },
  ];
  /** Whether services or parts are shown. */
  readonly type = model.required<ItemType>();
  readonly editService = output<ServiceMaster>();
  readonly editPart = output<PartRecord>();

  private readonly tax: Columns<ServiceMaster | PartRecord> = this.masters.isTaxed
    ? { tax: { label: text('Tax %'), value: (item) => this.masters.taxOf(item), numeric: true } }
    : {};
  readonly serviceColumns = {
    name: { label: text('Service number, name'), value: ({ service_display_name }) => service_display_name, sortable: true },
    ...this.tax,
    price: { label: text('Price'), value: ({ price }) => price, numeric: true, sortable: true },
  } satisfies Columns<ServiceMaster>;
  readonly partColumns = {
    name: { label: text('SKU or part number, name'), value: ({ part_display_name }) => part_display_name, sortable: true },
    ...this.tax,
    type: { label: text('Type'), value: ({ type }) => t(TYPES[type]) },
    price: { label: text('Price'), value: ({ mrp }) => mrp, numeric: true, sortable: true },
  } satisfies Columns<PartRecord>;

  readonly serviceOrder = signal<ColumnOrder | undefined>(undefined);
  readonly partOrder = signal<ColumnOrder | undefined>(undefined);
  readonly services = computed(() => sortRows(this.masters.services.rows(), this.serviceColumns, this.serviceOrder()));
  readonly parts = computed(() => sortRows(this.masters.parts.rows(), this.partColumns, this.partOrder()));
}
