import { inject, Injectable, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { type SheetAction, UtilService } from '#core/messages/util';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { OwnershipService } from '#blocks/vehicles/ownership.service';
import { QrCodesService } from '#blocks/vehicles/qr-codes.service';

/** The actions in the menu of the vehicle history. */
@Injectable()
export class VehicleMenu {
  private readonly navigation = inject(NavigationService);
  private readonly codes = inject(QrCodesService);
  private readonly ownership = inject(OwnershipService);
  private readonly util = inject(UtilService);
  private readonly hasCode = signal(false);

  /** Finds out whether the vehicle has QR codes, because the menu depends on it. */
  readonly load = userAction(async (user_id: number, user_car_id: number) => {
    this.hasCode.set(!!(await this.codes.codesOf({ user_id, user_car_id })).length);
  });

  /** With `isOrderStarted`, the user came from a new order, so the menu doesn't offer to create another one. */
  async show(customer_data: CustomerData, vehicle_data: UserCar, isOrderStarted: boolean): Promise<void> {
    const { navigation } = this;
    const params = { customer_data, vehicle_data };
    const actions: (SheetAction & { if?: boolean })[] = [
      {
        text: text('Create repair order'),
        icon: 'new-order',
        if: !isOrderStarted && navigation.canAccess('CreateCustomer'),
        run: () => navigation.push('CreateCustomer', params),
      },
      {
        text: text('Edit vehicle'),
        icon: 'edit',
        run: () => navigation.push('CustomerVehiclesPage', { customer_data, user_vehicles: [vehicle_data], hide_add_vehicle: true }),
      },
      {
        text: text('Create counter sale'),
        icon: 'cart',
        if: navigation.canAccess('InventoryCounterSalePage'),
        run: () => navigation.push('InventoryCounterSalePage', params),
      },
      {
        text: text('Change vehicle ownership'),
        icon: 'change-owner',
        run: () => this.ownership.change(vehicle_data, customer_data.user_id),
      },
      {
        text: this.hasCode() ? text('Show attached QR code') : text('Attach QR code'),
        icon: 'qr-code',
        run: () => this.openCodes(customer_data.user_id, vehicle_data.user_car_id),
      },
    ];
    await this.util.showActions(
      vehicle_data.display_name ?? '',
      actions.filter((action) => action.if !== false),
    );
  }

  private async openCodes(user_id: number, user_car_id: number): Promise<void> {
    await this.codes.open(
      { user_id, user_car_id },
      {
        header: text('Link QR with customer'),
        question: text("Are you sure you want to link the QR code with the customer? This can't be undone."),
        confirm: text('Link customer'),
        scanning: {
          failed: text('Barcode scanning failed. Please try again'),
          empty: text('You need to provide a barcode to proceed'),
          cancelled: text('You need to provide a barcode to proceed'),
        },
      },
    );
    await this.load(user_id, user_car_id);
  }
}
