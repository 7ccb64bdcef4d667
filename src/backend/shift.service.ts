import { Injectable } from '@angular/core';
import { offers } from './backend-service';
import { Bays } from './bays';

@Injectable({ providedIn: 'root' })
export class ShiftService extends offers(Bays) {}
