import { t } from '#core/words/translation';
import type { GarageProperties } from '#backend/garage-properties';
import { isMandatory, VEHICLE_FIELDS, type VehicleField } from '#rules/vehicles/vehicle-rules';

/** The label of a field, such as "Engine number *" if the garage has made it mandatory. */
export const labelOf = (name: VehicleField, switches: GarageProperties) =>
  t(VEHICLE_FIELDS[name].label) + (isMandatory(name, switches) ? ' *' : '');
