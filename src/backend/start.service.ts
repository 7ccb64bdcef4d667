import { Injectable } from '@angular/core';
import { mixin } from './backend-service';
import { Garages } from './garages';
import { Lists } from './lists';
import { Users } from './users';

/** The requests for the sign-in and the start of the app. Larger services would add the code of all domains to the first page. */
@Injectable({ providedIn: 'root' })
export class StartBackendService extends mixin(Users, Garages, Lists) {}
