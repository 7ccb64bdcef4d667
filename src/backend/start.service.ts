import { Injectable } from '@angular/core';
import { offers } from './backend-service';
import { Garages } from './garages';
import { Lists } from './lists';
import { Users } from './users';

/** What the sign-in and the start of the app ask for. The large services would put every domain into the first page. */
@Injectable({ providedIn: 'root' })
export class StartBackendService extends offers(Users, Garages, Lists) {}
