import { Component, inject, input, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { showImage } from '#shared/dialogs';
import type { FilledTask } from '#backend/checklists';
import { CheckpointInputComponent } from '../checkpoint-input/checkpoint-input.component';
import { OrderSheetState } from './order-sheet.state';

/** A checkpoint with its finding, a remark and, on a health card, a photo. */
@Component({
  selector: 'app-filled-task',
  imports: [CheckpointInputComponent, FormsModule, IonButton, IonIcon, IonInput],
  templateUrl: './filled-task.component.html',
  styleUrl: './filled-task.component.css',
})
export class FilledTaskComponent {
  private readonly dialogs = inject(DialogService);
  readonly state = inject(OrderSheetState);
  readonly t = t;

  readonly task = input.required<FilledTask>();
  readonly hasRemark = signal(false);

  addPhoto = userAction(() => this.state.addPhoto(this.task()));
  show = userAction((image_link: string) => this.dialogs.open(showImage, { image_link }));
}
