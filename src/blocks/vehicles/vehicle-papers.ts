import { computed, signal } from '@angular/core';
import { uploadAll, PictureQueue } from '#blocks/files/picture-queue';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';

type Images = Pick<VehicleForm, 'rc_images' | 'insurance_images'>;

/** The pictures of a vehicle's papers. They are uploaded while the user is still filling in the form. */
export class VehiclePapers {
  readonly certificate;
  readonly insurance;
  /** The pictures that the vehicle had when they were loaded. */
  readonly before = signal<Images>({});

  /**
   * The papers whose pictures the user has changed, in the format of the vehicle's record. Pictures that aren't uploaded yet are missing.
   */
  readonly images = computed((): Images => {
    const { rc_images, insurance_images } = this.before();
    return {
      ...(isChanged(this.certificate, rc_images) && { rc_images: this.certificate.addresses().join(',') }),
      ...(isChanged(this.insurance, insurance_images) && { insurance_images: this.insurance.addresses().join(',') }),
    };
  });
  readonly isEdited = computed(() => Object.keys(this.images()).length > 0);
  /** All pictures, for a draft. */
  readonly sources = computed((): [certificate: string[], insurance: string[]] => [this.certificate.sources(), this.insurance.sources()]);

  constructor(upload: ConstructorParameters<typeof PictureQueue>[0]) {
    this.certificate = new PictureQueue(upload);
    this.insurance = new PictureQueue(upload);
  }

  load(vehicle: Images, [certificate, insurance] = [split(vehicle.rc_images), split(vehicle.insurance_images)]): void {
    this.keep(vehicle);
    this.certificate.load(certificate);
    this.insurance.load(insurance);
  }

  /** Merges the changes of colleagues after the same vehicle was loaded again. */
  follow(vehicle: Images): void {
    const { rc_images, insurance_images } = this.before();
    this.certificate.follow(split(rc_images), split(vehicle.rc_images));
    this.insurance.follow(split(insurance_images), split(vehicle.insurance_images));
    this.keep(vehicle);
  }
  private keep({ rc_images, insurance_images }: Images): void {
    this.before.set({ rc_images, insurance_images });
  }

  /** Uploads failed pictures again. Returns false if a picture still isn't stored. */
  send(): Promise<boolean> {
    return uploadAll(this.certificate, this.insurance);
  }
}

const split = (images: string | null | undefined) => images?.split(',').filter(Boolean) ?? [];
const isChanged = (queue: PictureQueue, stored: string | null | undefined) => String(queue.sources()) !== String(split(stored));
