import { Injectable } from '@angular/core';
import { Appointments } from './appointments';
import { mixin } from './backend-service';
import { Customers } from './customers';
import { Garages } from './garages';
import { Orders } from './orders';

/** Only the requests of the first page after the sign-in, so that it loads quickly. */
@Injectable({ providedIn: 'root' })
export class HomeService extends mixin(Orders, Appointments, Customers, Garages) {}
