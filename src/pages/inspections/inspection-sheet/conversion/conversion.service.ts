import { inject, Injectable } from '@angular/core';
import { guard } from '../../../../app/core/busy';
import { LoaderService } from '../../../../app/core/loader';
import { NavigationService } from '../../../../app/core/navigation';
import { StorageService } from '../../../../app/core/session';
import { UtilService } from '../../../../app/core/util';
import { GarageItemsNewService } from '../../../../backend/garage-items-new.service';
import { type Inspection, InspectionService } from '../../../../backend/inspections';
import type { Order } from '../../../../backend/orders';
import { isInIssuance, orderActions } from '../../../../domain/orders/allowed';
import { LatestOrderService } from '../../../../domain/orders/latest-order.service';
import { DecisionsService } from '../items/decisions.service';
import { isDecided, itemsOf } from '../items/items';
import { sectionsOfInspection } from '../sheet';
import { SheetState } from '../sheet-state';
import { approvedItems, approvedRows, changedRows, type Rows } from './approved-rows';

/** Hands what was approved on to the order editor: for a new order, or for the one that the inspection belongs to. */
@Injectable()
export class ConversionService {
  private readonly state = inject(SheetState);
  private readonly decisions = inject(DecisionsService);
  private readonly inspections = inject(InspectionService);
  private readonly orders = inject(LatestOrderService);
  private readonly catalogue = inject(GarageItemsNewService);
  private readonly navigation = inject(NavigationService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly garage = this.storage.get('GARAGE_INFO')!;

  convert = guard(async () => {
    await this.loader.during(this.decisions.settled());
    const { sections, inspection: held } = this.state;
    if (!itemsOf(sections()).every(isDecided)) return this.util.alert('', 'Please approve/reject all services/parts.');
    const { inspection_id } = held()!;
    const [inspection, order, approved] = await this.loader.during(this.load(inspection_id));
    if (order) await this.addTo(order, inspection, approved);
    else await this.begin(inspection, approved);
  });

  /** An order may have been made of it since the sheet was opened. */
  private async load(inspection_id: number): Promise<[Inspection, Order | undefined, Rows]> {
    const { garage_id } = this.garage;
    const items = approvedItems(this.state.sections());
    const { inspection_list } = await this.inspections.getInspections(garage_id, { inspection_id });
    const inspection = inspection_list[0]!;
    const { order_id = this.state.order()?.order_id } = inspection;
    const idsOf = (type: string) => [...new Set(items.filter((item) => item.type === type).map(({ id }) => id))];
    const [services, parts] = [idsOf('SERVICE'), idsOf('PART')];
    const [order, ...masters] = await Promise.all([
      order_id ? this.orders.getLatest({ garage_id, order_id }) : undefined,
      services.length ? this.catalogue.getServicesByIdsLucene(garage_id, services) : [],
      parts.length ? this.catalogue.getPartsByIdsLucene(garage_id, parts) : [],
    ]);
    return [inspection, order, approvedRows(items, { services: masters[0], parts: masters[1] })];
  }

  private async begin({ inspection_id, ...inspection }: Inspection, { services, parts }: Rows): Promise<void> {
    const { params, appointment, customer, vehicle } = this.state;
    const { appointment_status, ...booked } = appointment() ?? {};
    await this.navigation.push('CreateRepairOrder', {
      // what was booked is in another order by then
      ...(appointment_status !== 'CONVERTED' && booked),
      ...{ mode: 'CREATE', userInfo: customer()!, vehicleInfo: vehicle()! },
      fuelLevel: params.fuelLevel ?? inspection.fuel_tank_value,
      odometer: params.odometer ?? inspection.odometer_reading,
      customFields: params.customFields,
      comment: params.comment,
      ...{ inspectionId: inspection_id, inspectionServices: services, inspectionParts: parts },
    });
  }

  private async addTo(order: Order, { inspection_id }: Inspection, approved: Rows): Promise<void> {
    const user = this.storage.get('GARAGE_USER_INFO');
    if (!orderActions({ order, garage: this.garage, user }).includes('editOrder'))
      return this.util.alert('Order closed', 'Nothing can be added to this repair order any more.');
    // an order names the last inspection that it took something from
    const isIn = (order.inspection_id ?? 0) >= inspection_id;
    const opened = this.state.params.inspection;
    const former = isIn && opened ? approvedItems(sectionsOfInspection(opened)) : [];
    const { services, parts } = changedRows(
      order,
      !!this.garage.is_tax_applicable,
      approvedRows(former, { services: [], parts: [] }),
      approved,
    );
    const isOnItsWay = (row: (typeof parts)[number]) => isInIssuance(row, this.garage);
    if (parts.some(isOnItsWay))
      await this.util.alert(
        'Part already issued',
        'The parts counter is working on this part. It can be changed once it is back in stock.',
      );
    await this.navigation.push('CreateRepairOrder', {
      ...{ mode: 'EDIT', order, userInfo: this.state.customer()!, vehicleInfo: this.state.vehicle()! },
      ...{ inspectionId: inspection_id, inspectionServices: services, inspectionParts: parts.filter((row) => !isOnItsWay(row)) },
    });
  }
}
