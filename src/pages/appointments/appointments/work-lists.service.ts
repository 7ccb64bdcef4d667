import { inject, Injectable, signal } from '@angular/core';
import type { GarageUser } from '#core/session/records';
import type { GarageTag } from '#backend/lists';
import { StartBackendService } from '#backend/start.service';

/** The users to whom an appointment can be assigned, and the garage's tags. */
@Injectable()
export class WorkLists {
  private readonly backend = inject(StartBackendService);
  readonly users = signal<readonly GarageUser[]>([]);
  readonly tags = signal<readonly GarageTag[]>([]);

  /** If a list can't be loaded, the previous one stays. */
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
