import { t } from '#core/words/translation';
import type { GarageProperties } from '#backend/garage-properties';
import { isMandatory, VEHICLE_FIELDS, type VehicleField } from '#rules/vehicles/vehicle-rules';

/** "Engine number *" where the garage wants it filled. */
export const labelOf = (name: VehicleField, switches: GarageProperties) =>
  t(VEHICLE_FIELDS[name].label) + (isMandatory(name, switches) ? ' *' : '');
