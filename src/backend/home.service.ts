import { Injectable } from '@angular/core';
import { Appointments } from './appointments';
import { offers } from './backend-service';
import { Customers } from './customers';
import { Garages } from './garages';
import { Orders } from './orders';

/** What the first page after the sign-in asks for, and no more: it should stand at once. */
@Injectable({ providedIn: 'root' })
export class HomeService extends offers(Orders, Appointments, Customers, Garages) {}
