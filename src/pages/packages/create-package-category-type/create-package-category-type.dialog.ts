import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { pageRef } from '#core/pages/navigation';
import { EDIT_ORDER, GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { isSameName, text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { GarageService } from '#backend/garage.service';
import type { PackageType } from '#backend/packages';
import '../icons';

const TITLES = { list: text('Manage package type'), edit: text('Edit package type'), create: text('Create package type') };

/** Edits the garage's package types. Closes with the type that was added or renamed. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, IonInput],
  template: `
    <app-header [headerTitle]="t(title())">
      @if (view() === 'list') {
        <ion-button [attr.aria-label]="t('Create package type')" (click)="view.set('create')">
          <ion-icon slot="icon-only" name="add" />
        </ion-button>
      }
    </app-header>
    <ion-content>
      <ion-card>
        @if (view() === 'list') {
          @for (type of page.params.allTypes; track type.category_code) {
            <div class="vm-head">
              <h2>
                <bdi>{{ type.category_name }}</bdi>
              </h2>
              <ion-button fill="clear" size="small" [disabled]="!canEdit || type.default" (click)="edit(type)">
                <ion-icon slot="start" name="edit" />{{ t('Edit') }}
              </ion-button>
            </div>
          }
        } @else {
          @if (edited(); as type) {
            <ion-input labelPlacement="stacked" readonly [label]="t('Current name')" [value]="type.category_name" />
          }
          <ion-input
            labelPlacement="stacked"
            maxlength="40"
            [label]="t('Name') + ' *'"
            [placeholder]="edited() ? t('Type new name here*') : ''"
            [ngModel]="name()"
            (ngModelChange)="type($event)"
          />
        }
      </ion-card>
    </ion-content>
    @if (view() !== 'list') {
      <ion-footer>
        <div class="vm-foot vm-halves">
          <ion-button fill="outline" color="danger" (click)="showList()" [disabled]="save.busy()">{{ t('Back') }}</ion-button>
          <ion-button (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export default class CreatePackageCategoryTypeDialog {
  private readonly service = inject(GarageService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<{ allTypes: readonly PackageType[] }, { type_data: PackageType }>();
  readonly t = t;
  private readonly user = this.storage.get('GARAGE_USER_INFO');
  readonly canEdit = mayOpen(this.user, [GARAGE_OWNER, EDIT_ORDER]);

  readonly view = signal<keyof typeof TITLES>('list');
  readonly title = computed(() => TITLES[this.view()]);
  readonly edited = signal<PackageType | undefined>(undefined);
  /** The user's input in both forms. It is kept while the list is shown. */
  private readonly names = signal({ edit: '', create: '' });
  readonly name = computed(() => this.names()[this.edited() ? 'edit' : 'create']);
  /** The type to which the input in `names().edit` belongs. */
  private renamed?: PackageType;

  constructor() {
    inject(AnalyticsService).trackView('CreatePackageCategoryTypePage');
    askBeforeLosing(() => [this.names().create, this.names().edit !== (this.renamed?.category_name ?? '')]);
  }

  edit(type: PackageType): void {
    if (type !== this.renamed) this.names.update((names) => ({ ...names, edit: type.category_name ?? '' }));
    this.renamed = type;
    this.edited.set(type);
    this.view.set('edit');
  }
  showList(): void {
    this.edited.set(undefined);
    this.view.set('list');
  }
  type(name: string): void {
    this.names.update((names) => ({ ...names, [this.edited() ? 'edit' : 'create']: name }));
  }

  save = userAction(async () => {
    const [edited, name] = [this.edited(), this.name()];
    if (!name.trim()) return this.util.presentToast('Please give a valid name');
    const isTaken = this.page.params.allTypes?.some((allType) => allType !== edited && isSameName(allType.category_name, name));
    if (isTaken) return this.util.presentToast('This name already exists');
    const { garage_id } = this.storage.garage;
    const type = { garage_id, created_by: this.user?.first_name, category_name: name, active: true, default: false };
    const type_data = edited
      ? await this.service.updateGaragePackageTypes(edited.category_code!, { ...type, updated_at: edited.updated_at })
      : await this.service.createGaragePackageTypes(type);
    this.page.close({ type_data });
    await this.util.presentToast(edited ? 'Type updated successfully' : 'Type created successfully', 'done');
  });
}
