import { inject, Injectable, signal } from '@angular/core';
import type { GarageUser } from '#core/session/records';
import type { GarageTag } from '#backend/lists';
import { StartBackendService } from '#backend/start.service';

/** Who can be given an appointment, and how it can be marked. */
@Injectable()
export class WorkLists {
  private readonly backend = inject(StartBackendService);
  readonly users = signal<readonly GarageUser[]>([]);
  readonly tags = signal<readonly GarageTag[]>([]);

  /** The former lists stay when one can't be had. */
  load(): void {
    this.backend.getAllGarageUsers().then(
      (users) => this.users.set(users.filter(({ is_active }) => is_active)),
      () => undefined,
    );
    this.backend.getGarageTags().then(
      (tags) => this.tags.set(tags),
      () => undefined,
    );
  }
}
