import { computed } from '@angular/core';
import { allStored, PictureQueue } from '#blocks/files/picture-queue';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';

type Images = Pick<VehicleForm, 'rc_images' | 'insurance_images'>;

/** Pictures of a vehicle's papers. They are uploaded while the form is still being filled. */
export class VehiclePapers {
  readonly certificate;
  readonly insurance;

  /** As the vehicle holds them, without those that aren't stored yet. */
  readonly images = computed((): Images => ({
    rc_images: this.certificate.addresses().join(','),
    insurance_images: this.insurance.addresses().join(','),
  }));
  /** All of them, for a draft. */
  readonly sources = computed((): [certificate: string[], insurance: string[]] => [this.certificate.sources(), this.insurance.sources()]);

  constructor(upload: ConstructorParameters<typeof PictureQueue>[0]) {
    this.certificate = new PictureQueue(upload);
    this.insurance = new PictureQueue(upload);
  }

  load({ rc_images, insurance_images }: Images, [certificate, insurance] = [split(rc_images), split(insurance_images)]): void {
    this.certificate.load(certificate);
    this.insurance.load(insurance);
  }

  /** Whether pictures were added or taken out. */
  differFrom({ rc_images, insurance_images }: Images): boolean {
    return String(this.sources()) !== String([split(rc_images), split(insurance_images)]);
  }

  /** Sends again what has failed. False when a picture still isn't stored. */
  send(): Promise<boolean> {
    return allStored(this.certificate, this.insurance);
  }
}

const split = (images: string | null | undefined) => images?.split(',').filter(Boolean) ?? [];
