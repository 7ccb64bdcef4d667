import { Injectable, signal } from '@angular/core';
import type { GarageUser } from '#core/session/records';
import { offers } from '#backend/backend-service';
import { type GarageTag, Lists } from '#backend/lists';
import { Users } from '#backend/users';

/** Who can be given an appointment, and how it can be marked. */
@Injectable()
export class WorkLists extends offers(Lists, Users) {
  readonly users = signal<readonly GarageUser[]>([]);
  readonly tags = signal<readonly GarageTag[]>([]);

  /** The former lists stay when one can't be had. */
  load(): void {
    this.getAllGarageUsers().then(
      (users) => this.users.set(users.filter(({ is_active }) => is_active)),
      () => undefined,
    );
    this.getGarageTags().then(
      (tags) => this.tags.set(tags),
      () => undefined,
    );
  }
}
