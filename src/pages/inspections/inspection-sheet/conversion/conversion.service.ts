import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { GarageItemsNewService } from '#backend/garage-items-new.service';
import { GaragePropertyService } from '#backend/garage-property.service';
import type { Inspection } from '#backend/inspections';
import type { Order } from '#backend/orders';
import { StartBackendService } from '#backend/start.service';
import { IN_ISSUANCE, isInIssuance, orderActions } from '#rules/orders/allowed';
import { itemId, type PartLineItem } from '#rules/orders/cart';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { DecisionsService } from '../items/decisions.service';
import { isDecided, itemsOf } from '../items/items';
import { type ProposedItem, sectionsOfInspection } from '../sheet';
import { newsOf } from '../sheet-rules';
import { SheetState } from '../sheet-state';
import { SheetStore } from '../sheet-store';
import {
  approvedItems,
  approvedRows,
  changedRows,
  type TaxSettings,
  type HandedOn,
  itemsInOrder,
  type Masters,
  type InitialState,
  type Rows,
  withInspectedItems,
} from './approved-rows';

const customFieldsOf = ({ order_properties }: Inspection) =>
  order_properties && Object.fromEntries(order_properties.map(({ key, value }) => [key, value] as const));

const FINISH = text('Finish inspection');
const WITHOUT_CHANGES = text('Continue without them');

/** Passes the approved items to the order editor, for a new order or for the order that the inspection belongs to. */
@Injectable()
export class ConversionService {
  private readonly state = inject(SheetState);
  private readonly store = inject(SheetStore);
  private readonly decisions = inject(DecisionsService);
  private readonly orders = inject(LatestOrderService);
  private readonly catalogue = inject(GarageItemsNewService);
  private readonly lists = inject(StartBackendService);
  private readonly properties = inject(GaragePropertyService);
  private readonly navigation = inject(NavigationService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly garage = this.storage.garage;

  private readonly page = pageRef<{ handedOn: HandedOn }>();
  private handedOn = this.page.params.handedOn;

  convert = userAction(async () => {
    await this.loader.during(this.decisions.waitForAll());
    if (!(await this.offerToSave())) return;
    // since the sheet was opened, a colleague may have changed decisions or created an order from the inspection
    await this.loader.during(this.store.refresh());
    const inspection = this.state.inspection()!;
    const { inspection_id: inspectionId, status } = inspection;
    if (status === 'CANCELLED' || status === 'REJECTED') return this.util.alert('Inspection changed', newsOf(status));
    const sections = sectionsOfInspection(inspection);
    if (!itemsOf(sections).every(isDecided)) return this.util.alert('', 'Please approve/reject all services/parts.');
    const items = approvedItems(sections);
    const [order, masters] = await this.loader.during(this.load(inspection, items));
    const previous = order ? itemsInOrder(order, inspectionId, this.initialState(), items, this.handedOn) : [];
    const approved = approvedRows(items, masters);
    const params = order
      ? await this.paramsForOrder(order, approvedRows(previous, masters), approved)
      : this.paramsForNewOrder(inspection, approved);
    if (!params) return;
    // kept with the page, because the editor's response may get lost and the page may be reloaded before the next conversion
    this.handedOn = { order, former: previous, items };
    this.page.keep({ handedOn: this.handedOn });
    await this.navigation.push('CreateRepairOrder', { ...params, inspectionId });
  });

  /**
   * Only saved items go into an order, because the customer has approved those. Lets the user save first, or go on without the changes.
   * Returns false if the user cancels.
   */
  private async offerToSave(): Promise<boolean> {
    const { isUnsent, phase } = this.state;
    if (phase() !== 'filling' || !isUnsent()) return true;
    const question = 'Only saved items of the inspection are added to the repair order.';
    const choice = await this.util.decide(question, [FINISH, WITHOUT_CHANGES], 'Cancel', 'Changes not saved');
    if (choice === FINISH) {
      if (this.store.reportItemError()) return false;
      await this.store.finish(false);
    }
    return !!choice;
  }

  private initialState(): InitialState {
    const { inspection, order } = this.state.params;
    return { order, items: inspection ? approvedItems(sectionsOfInspection(inspection)) : [] };
  }

  private load(inspection: Inspection, items: readonly ProposedItem[]): Promise<[Order | undefined, Masters]> {
    const { garage_id } = this.garage;
    const { order_id = this.state.order()?.order_id } = inspection;
    const idsOf = (type: string) => [...new Set(items.filter((item) => item.type === type).map(({ id }) => id))];
    const ids = { services: idsOf('SERVICE'), parts: idsOf('PART') };
    const masters = Promise.all([
      ids.services.length ? this.catalogue.getServicesByIdsLucene(garage_id, ids.services) : [],
      ids.parts.length ? this.catalogue.getPartsByIdsLucene(garage_id, ids.parts) : [],
    ]).then(([services, parts]) => ({ services, parts }));
    return Promise.all([order_id ? this.orders.getLatest({ garage_id, order_id }) : undefined, masters]);
  }

  private async loadTaxSettings(): Promise<TaxSettings> {
    const [{ service_tax_inclusive, part_tax_inclusive }, taxes] = await Promise.all([
      this.properties.getGarageProperties(),
      this.lists.getGarageTaxCategories(),
    ]);
    const isGstActive = !!this.garage.is_tax_applicable;
    return { taxes, terms: { isGstActive, serviceTaxInclusive: service_tax_inclusive, partTaxInclusive: part_tax_inclusive } };
  }

  private paramsForNewOrder(inspection: Inspection, { services, parts }: Rows): PageParams['CreateRepairOrder'] {
    const { params, appointment, customer, vehicle } = this.state;
    const { appointment_status, ...booked } = appointment() ?? {};
    return {
      // the items of a converted appointment are already in another order
      ...(appointment_status !== 'CONVERTED' && booked),
      mode: 'CREATE',
      userInfo: customer()!,
      vehicleInfo: vehicle()!,
      fuelLevel: params.fuelLevel ?? inspection.fuel_tank_value,
      odometer: params.odometer ?? inspection.odometer_reading,
      customFields: params.customFields ?? customFieldsOf(inspection),
      comment: params.comment,
      begun: params.begun,
      inspectionServices: services,
      inspectionParts: parts,
      inspectedItems: withInspectedItems(undefined, inspection, { services, parts }),
    };
  }

  /** Returns undefined if the order can no longer be changed. */
  private async paramsForOrder(order: Order, previous: Rows, approved: Rows): Promise<PageParams['CreateRepairOrder'] | undefined> {
    const { garage, state, util } = this;
    if (!orderActions({ order, garage, user: this.storage.get('GARAGE_USER_INFO') }).includes('editOrder')) {
      await util.alert('Order closed', 'Nothing more can be added to this repair order.');
      return undefined;
    }
    const { services, parts } = changedRows(order, await this.loader.during(this.loadTaxSettings()), previous, approved);
    const changeable = parts.filter((row) => !isInIssuance(row, garage));
    if (changeable.length < parts.length) await util.alert('Part already issued', IN_ISSUANCE);
    const isKept = (row: PartLineItem) => parts.some((part) => itemId(part) === itemId(row) && !changeable.includes(part));
    const inspectedParts = [...previous.parts.filter(isKept), ...approved.parts.filter((row) => !isKept(row))];
    return {
      mode: 'EDIT',
      order,
      userInfo: state.customer()!,
      vehicleInfo: state.vehicle()!,
      inspectionServices: services,
      inspectionParts: changeable,
      inspectedItems: withInspectedItems(order, state.inspection()!, { services: approved.services, parts: inspectedParts }),
    };
  }
}
