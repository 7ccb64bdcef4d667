import { Injectable } from '@angular/core';
import { Appointments } from '#backend/appointments';
import { offers } from '#backend/backend-service';
import { Customers } from '#backend/customers';
import { Garages } from '#backend/garages';
import { Orders } from '#backend/orders';

/** What the first page after the sign-in asks for, and no more: it should stand at once. */
@Injectable({ providedIn: 'root' })
export class HomeService extends offers(Orders, Appointments, Customers, Garages) {}
