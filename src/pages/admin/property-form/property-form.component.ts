import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import type { GarageProperties, GaragePropertyMember } from '#backend/garage-properties';
import { GaragePropertyService } from '#backend/garage-property.service';

/**
 * A setting that the owner can change. Without a `hint` it is a switch. With one it is a number up to `max`, which must be above 0 or at
 * least `min`; otherwise `error` is shown.
 */
export interface Setting {
  property: GaragePropertyMember;
  caption: string;
  hint?: string;
  min?: number;
  max?: number;
  error?: string;
}
export interface SettingGroup {
  heading?: string;
  settings: readonly Setting[];
}

/** The content of a page or dialog with settings of the garage. Only the owner can change them, others can view them. */
@Component({
  selector: 'app-property-form',
  imports: [
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    NgTemplateOutlet,
    NumberFieldDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonInput,
    IonItem,
    IonLabel,
    IonToggle,
  ],
  styles: `
    :host {
      display: contents;
    }
    /* a small dialog is a card itself */
    .whole {
      margin: 0;
      border: 0;
    }
  `,
  template: `
    <app-header [headerTitle]="heading()" />
    @if (isDialog) {
      <ng-container [ngTemplateOutlet]="fields" />
    } @else {
      <ion-content><ng-container [ngTemplateOutlet]="fields" /></ion-content>
    }
    <ng-template #fields>
      @if (edited(); as properties) {
        @for (group of groups(); track $index) {
          @if (group.heading) {
            <h2 class="vm-group">{{ t(group.heading) }}</h2>
          }
          <ion-card [class.whole]="isDialog">
            @for (setting of group.settings; track setting.property) {
              @if (setting.hint) {
                <ion-input
                  labelPlacement="stacked"
                  [label]="t(setting.caption)"
                  [placeholder]="t(setting.hint)"
                  [readonly]="!isOwner"
                  [kind]="{ min: setting.min, max: setting.max, limitText: setting.error }"
                  [appNumber]="(properties[setting.property] ?? '') + ''"
                  (typed)="set(setting, $event)"
                />
              } @else if (isOwner) {
                <ion-item>
                  <ion-toggle [ngModel]="properties[setting.property]" (ngModelChange)="set(setting, $event)">
                    {{ t(setting.caption) }}
                  </ion-toggle>
                </ion-item>
              } @else {
                <ion-item>
                  <ion-label>{{ t(setting.caption) }}</ion-label>
                  <span slot="end" class="vm-label">{{ t(properties[setting.property] ? 'On' : 'Off') }}</span>
                </ion-item>
              }
            }
          </ion-card>
        }
      }
      <app-list-end [list]="stored" emptyText="" />
    </ng-template>
    @if (isOwner) {
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="save()" [disabled]="!edited() || save.busy()">{{ t(saveText()) }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export class PropertyFormComponent {
  private readonly properties = inject(GaragePropertyService);
  private readonly util = inject(UtilService);
  readonly isDialog = !!inject(IonModalToken, { optional: true });
  readonly isOwner = mayOpen(inject(StorageService).get('GARAGE_USER_INFO'), [GARAGE_OWNER]);
  readonly t = t;

  readonly heading = input.required<string>();
  readonly groups = input.required<readonly SettingGroup[]>();
  readonly saveText = input<string>(text('Save'));
  readonly saved = output();

  readonly stored = singlePageList(async () => [await this.properties.getGarageProperties(true)]);
  /**
   * Undefined if the settings couldn't be loaded, so that they can't be edited. Otherwise all switches would seem to be off and would be
   * saved as off.
   */
  readonly edited = linkedSignal<GarageProperties | undefined>(() => this.stored.rows()[0]);
  private readonly isEdited = computed(() => {
    const [stored] = this.stored.rows();
    return this.settings().some(({ property }) => String(this.edited()?.[property] ?? '') !== String(stored?.[property] ?? ''));
  });
  private readonly settings = computed(() => this.groups().flatMap(({ settings }) => settings));

  constructor() {
    void this.stored.reload();
  }

  set({ property }: Setting, value: boolean | string): void {
    this.edited.update((properties) => properties && { ...properties, [property]: value });
  }

  async confirmLeaving(): Promise<boolean> {
    return !this.isEdited() || this.util.confirmLoss();
  }

  save = userAction(async () => {
    const edited = this.edited()!;
    const isValid = ({ property, min = Number.MIN_VALUE, max = Infinity }: Setting) => {
      const typed = String(edited[property] ?? '');
      return !!typed && Number(typed) >= min && Number(typed) <= max;
    };
    const invalid = this.settings().find((setting) => setting.error && !isValid(setting));
    if (invalid) return this.util.presentToast(invalid.error!);
    await this.properties.saveGarageProperties(this.stored.rows()[0]!, edited);
    this.stored.replace(
      () => true,
      () => edited,
    );
    this.saved.emit();
  });
}
