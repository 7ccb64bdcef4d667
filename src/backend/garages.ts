import type { Garage } from '#core/session/records';
import { BackendService } from './backend-service';

const GARAGES = 'customer/garage/';

/**
 * The data for registering or changing a garage. The `uuid` stays the same when a registration is sent again, so that no second garage is
 * created.
 */
export type GarageProfileRequest = Partial<Omit<Garage, 'garage_id'>> & { uuid?: string; remark?: string };

export interface ExtraInformation {
  garage_id: number;
  question_one: string;
  question_two: string;
  question_three: string;
}
/** A setting of a garage. Its value is always text. */
export interface GaragePropertyItem {
  id?: number;
  garage_id: number;
  property_name: string;
  property_value: string;
}

export abstract class Garages extends BackendService {
  getGarageByGarageId(garageId: number) {
    return this.get<Garage>(GARAGES + garageId);
  }
  /** Loads the garage with the access token `authorization` instead of the current session. */
  getGarageByToken(garageId: number, authorization: string) {
    return this.getQuietly<Garage>(GARAGES + garageId, undefined, { authorization });
  }
  createGlobalGarage(profile: GarageProfileRequest) {
    return this.post<Garage>(GARAGES, profile);
  }
  updateGarage(profile: GarageProfileRequest, garageId: number) {
    return this.put<Garage>(GARAGES + garageId, profile);
  }
  /** Saves the garage's latitude and longitude, separated by ",". Runs in the background, without a message if it fails. */
  updateCoordinates(geo_coordinates: string, garageId: number) {
    return this.http.silent<Garage>('PUT', GARAGES + garageId, { geo_coordinates });
  }
  /** Returns the other branches of the garage's group. */
  getGarageGroupByGarageId(garageId: number, groupId: number) {
    return this.get<Garage[]>(`${GARAGES}${garageId}/group/${groupId}`);
  }
  questionInfo(answers: ExtraInformation) {
    return this.post<object>(`${GARAGES}${answers.garage_id}/extra_information`, answers);
  }
  addAppsFlyerRemark(profile: GarageProfileRequest, garageId: number) {
    return this.http.silent<object>('PUT', `${GARAGES}${garageId}/remark`, profile);
  }
  /** Returns those of the properties that are stored. Default values aren't stored. */
  getGaragePropertyByNames(garageId: number, property_names: readonly string[]) {
    return this.get<GaragePropertyItem[]>(`${GARAGES}${garageId}/property/v1/names`, { property_names });
  }
  getGaragePropertyIdFromGarageProperty(garageId: number, property_name: string) {
    return this.get<Partial<GaragePropertyItem>>(`${GARAGES}${garageId}/property/v1/name`, { property_name });
  }
  createAndUpdateGaragePropertyV1(item: GaragePropertyItem) {
    return this.post<GaragePropertyItem>(`${GARAGES}${item.garage_id}/property/v1`, item);
  }
  createAndUpdateMultipleGarageProperty(garage_id: number, garage_property_request_v1: GaragePropertyItem[]) {
    return this.post<GaragePropertyItem[]>(`${GARAGES}${garage_id}/property/v1/bulk`, { garage_id, garage_property_request_v1 });
  }
  deleteProperty(garageId: number, id: number) {
    return this.delete<object>(`${GARAGES}${garageId}/property/v1/${id}`);
  }
}
