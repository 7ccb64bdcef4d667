import { Component, computed, effect, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { userAction } from '#core/backend/busy';
import { ChatService } from '#core/messages/chat';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { StartBackendService } from '#backend/start.service';
import './icons';
import { BUSINESSES, USES, VOLUMES } from './questions';

interface Answers {
  step: number;
  business: string;
  volume: string;
  /** In the order in which the user ticked them. */
  chosenUses: string[];
}
declare module '#core/session/session' {
  interface Stored {
    DRAFT_ANSWERS: Answers;
  }
}

/** Asks the owner of a new garage three questions, one after another. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCard,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonRadio,
    IonRadioGroup,
  ],
  templateUrl: './extra-information.page.html',
})
export default class ExtraInformationPage {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly chat = inject(ChatService);
  readonly t = t;
  readonly businesses = BUSINESSES;
  readonly volumes = VOLUMES;
  readonly uses = USES;

  private readonly draft = this.storage.get('DRAFT_ANSWERS');
  readonly step = signal(this.draft?.step ?? 0);
  readonly business = signal(this.draft?.business ?? '');
  readonly volume = signal(this.draft?.volume ?? '');
  readonly chosenUses = signal(this.draft?.chosenUses ?? []);
  readonly hasAnswer = computed(() => !![this.business(), this.volume(), this.chosenUses().length][this.step()]);

  constructor() {
    effect(() => {
      const answers = { step: this.step(), business: this.business(), volume: this.volume(), chosenUses: this.chosenUses() };
      this.storage.set('DRAFT_ANSWERS', answers);
    });
  }

  tick(use: string, on: boolean): void {
    this.chosenUses.update((chosen) => (on ? [...chosen, use] : chosen.filter((value) => value !== use)));
  }

  finish = userAction(async () => {
    const [question_one, question_two, question_three] = [this.business(), this.volume(), this.chosenUses().join(',')];
    this.chat.setData({ Que_one: question_one, Que_two: question_two, Que_three: question_three });
    const { garage_id } = this.storage.garage;
    await this.backend.questionInfo({ garage_id, question_one, question_two, question_three });
    this.storage.remove('REGISTRATION_STEP');
    this.storage.remove('DRAFT_ANSWERS');
    await this.navigation.setRoot('TabsPage');
  });
}
