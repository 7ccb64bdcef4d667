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
  type Habits,
  type HandedOn,
  itemsInOrder,
  type Masters,
  type Opened,
  type Rows,
  withGiven,
} from './approved-rows';

const ownFieldsOf = ({ order_properties: typed }: Inspection) =>
  typed && Object.fromEntries(typed.map(({ key, value }) => [key, value] as const));

const FINISH = text('Finish inspection');
const WITHOUT = text('Go on without them');

/** Hands what was approved on to the order editor: for a new order, or for the one that the inspection belongs to. */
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
    await this.loader.during(this.decisions.settled());
    if (!(await this.isStored())) return;
    // since the sheet was opened, somebody else may have decided otherwise, or made an order of the inspection
    await this.loader.during(this.store.refresh());
    const inspection = this.state.inspection()!;
    const { inspection_id: inspectionId, status } = inspection;
    if (status === 'CANCELLED' || status === 'REJECTED') return this.util.alert('Inspection changed', newsOf(status));
    const sections = sectionsOfInspection(inspection);
    if (!itemsOf(sections).every(isDecided)) return this.util.alert('', 'Please approve/reject all services/parts.');
    const items = approvedItems(sections);
    const [order, masters] = await this.loader.during(this.load(inspection, items));
    const previous = order ? itemsInOrder(order, inspectionId, this.opened(), items, this.handedOn) : [];
    const approved = approvedRows(items, masters);
    const params = order ? await this.forOrder(order, approvedRows(previous, masters), approved) : this.forNewOrder(inspection, approved);
    if (!params) return;
    // the editor's answer may get lost, and the sheet be built anew before it is turned into an order again
    this.handedOn = { order, former: previous, items };
    this.page.keep({ handedOn: this.handedOn });
    await this.navigation.push('CreateRepairOrder', { ...params, inspectionId });
  });

  /** Only what is stored goes into an order: the customer has said yes to that. False when the user wants neither way. */
  private async isStored(): Promise<boolean> {
    const { isUnsent, phase } = this.state;
    if (phase() !== 'filling' || !isUnsent()) return true;
    const question = 'The repair order only gets what is saved in the inspection.';
    const way = await this.util.decide(question, [FINISH, WITHOUT], 'Cancel', 'Changes not saved');
    if (way === FINISH) {
      if (this.store.isRefused()) return false;
      await this.store.finish(false);
    }
    return !!way;
  }

  private opened(): Opened {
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

  private async habits(): Promise<Habits> {
    const [{ service_tax_inclusive, part_tax_inclusive }, taxes] = await Promise.all([
      this.properties.getGarageProperties(),
      this.lists.getGarageTaxCategories(),
    ]);
    const isGstActive = !!this.garage.is_tax_applicable;
    return { taxes, terms: { isGstActive, serviceTaxInclusive: service_tax_inclusive, partTaxInclusive: part_tax_inclusive } };
  }

  private forNewOrder(inspection: Inspection, { services, parts }: Rows): PageParams['CreateRepairOrder'] {
    const { params, appointment, customer, vehicle } = this.state;
    const { appointment_status, ...booked } = appointment() ?? {};
    return {
      // what was booked with a converted appointment is in another order already
      ...(appointment_status !== 'CONVERTED' && booked),
      mode: 'CREATE',
      userInfo: customer()!,
      vehicleInfo: vehicle()!,
      fuelLevel: params.fuelLevel ?? inspection.fuel_tank_value,
      odometer: params.odometer ?? inspection.odometer_reading,
      customFields: params.customFields ?? ownFieldsOf(inspection),
      comment: params.comment,
      begun: params.begun,
      inspectionServices: services,
      inspectionParts: parts,
      inspectedItems: withGiven(undefined, inspection, { services, parts }),
    };
  }

  /** Undefined when the order can't be changed any more. */
  private async forOrder(order: Order, previous: Rows, approved: Rows): Promise<PageParams['CreateRepairOrder'] | undefined> {
    const { garage, state, util } = this;
    if (!orderActions({ order, garage, user: this.storage.get('GARAGE_USER_INFO') }).includes('editOrder')) {
      await util.alert('Order closed', 'Nothing can be added to this repair order any more.');
      return undefined;
    }
    const { services, parts } = changedRows(order, await this.loader.during(this.habits()), previous, approved);
    const changeable = parts.filter((row) => !isInIssuance(row, garage));
    if (changeable.length < parts.length) await util.alert('Part already issued', IN_ISSUANCE);
    const isKept = (row: PartLineItem) => parts.some((part) => itemId(part) === itemId(row) && !changeable.includes(part));
    const input = [...previous.parts.filter(isKept), ...approved.parts.filter((row) => !isKept(row))];
    return {
      mode: 'EDIT',
      order,
      userInfo: state.customer()!,
      vehicleInfo: state.vehicle()!,
      inspectionServices: services,
      inspectionParts: changeable,
      inspectedItems: withGiven(order, state.inspection()!, { services: approved.services, parts: input }),
    };
  }
}
