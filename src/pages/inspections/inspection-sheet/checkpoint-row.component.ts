import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { isHandheld } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { ignoreSecondTap } from '#core/screen/second-tap';
import { t } from '#core/words/translation';
import { showImage } from '#shared/dialogs';
import { UploadService } from '#blocks/files/upload.service';
import { CheckpointInputComponent } from '../checkpoint-input/checkpoint-input.component';
import { drawOnPicture, inspectionNote } from '../dialogs';
import './icons';
import { ProposedItemsComponent } from './items/proposed-items.component';
import type { Checkpoint } from './sheet';
import { needsWork } from './sheet-rules';
import { SheetState } from './sheet-state';
import { SheetStore } from './sheet-store';

/**
 * A checkpoint with its finding. A sheet can have 150 of them, so only visible rows are rendered, and only changed rows are rendered again.
 */
@Component({
  selector: 'app-checkpoint-row',
  imports: [CheckpointInputComponent, ProposedItemsComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './checkpoint-row.component.html',
  styleUrl: './checkpoint-row.component.css',
})
export class CheckpointRowComponent {
  private readonly state = inject(SheetState);
  private readonly store = inject(SheetStore);
  private readonly dialogs = inject(DialogService);
  private readonly uploads = inject(UploadService);
  readonly t = t;

  readonly number = input.required<number>();
  readonly checkpoint = input.required<Checkpoint>();
  readonly isFilling = computed(() => this.state.phase() === 'filling');
  /** After the inspection, photos can only be added on handheld devices, because these have a camera. */
  readonly takesPictures = computed(() => this.isFilling() || (this.state.isReadBack() && isHandheld()));
  /** After the inspection, a first note can still be added, but an existing note can no longer be changed. */
  readonly takesNote = computed(() => this.isFilling() || (this.state.isReadBack() && !this.checkpoint().note));
  readonly isLate = computed(() => this.state.late().has(this.checkpoint().id));
  readonly stage = computed(() => {
    const phase = this.state.phase();
    return phase === 'reading' || (phase === 'deciding' && !this.state.isReadBack()) ? 'locked' : phase;
  });
  /**
   * Proposed items stay visible even if the finding no longer needs work, because they still count and the customer is asked about them.
   */
  readonly needsWork = computed(() => needsWork(this.checkpoint()) || !!this.checkpoint().items.length);

  setValue(value = ''): void {
    // a green light needs no work
    this.change({ value, ...(value === 'green' && { items: [] }) });
  }

  writeNote = userAction(async () => {
    const { note, task_desc } = this.checkpoint();
    const newNote = await this.dialogs.open(inspectionNote, { task_name: task_desc, already_selected: note });
    if (newNote) this.change({ note: newNote }, true);
  });

  takePicture = userAction(async () => {
    const picture = await this.uploads.pickPicture();
    const drawing = picture && (await this.dialogs.open(drawOnPicture, { picture }));
    if (drawing) this.change({ pictures: [...this.checkpoint().pictures, drawing.image_url] }, true);
  });

  show = userAction((image_link: string) => this.dialogs.open(showImage, { image_link }));

  remove(index: number): void {
    ignoreSecondTap();
    this.change({ pictures: this.checkpoint().pictures.filter((_, at) => at !== index) }, true);
  }

  sendAgain = userAction(() => this.store.send(this.checkpoint().id));

  private change(changes: Partial<Checkpoint>, atOnce = false): void {
    const { id } = this.checkpoint();
    this.state.change(id, changes);
    if (atOnce && this.state.inspection() && this.state.isReadBack()) void this.store.send(id);
  }
}
