import { computed, inject, Injectable, signal } from '@angular/core';
import { keepTyped } from '#core/typed/keep-typed';
import { LoaderService } from '#core/backend/loader';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { singlePageList } from '#shared/paged-list';
import { type Checklist, ChecklistService, type FilledChecklist, type FilledTask, type HealthCard } from '#backend/checklists';
import { uploadAll, PictureQueue } from '#blocks/files/picture-queue';
import { isPictureData } from '#rules/files/picture-rules';
import { UploadService } from '#blocks/files/upload.service';
import {
  conflictingTasks,
  enter,
  type Entered,
  type FilledSection,
  hasFinding,
  nameOf,
  sectionsOf,
  resolveConflicts,
  sheetRequest,
  withEntered,
} from './filled-checklist';

/** The user's unsaved input. */
interface Typed {
  chosen?: Chosen;
  entered: Entered;
  pictures: string[];
  /** The sheet as it was loaded. */
  stored?: HealthCard;
  /** Input that was sent without getting a response. It may be stored nevertheless. */
  sent?: Entered;
}
interface Chosen {
  checklist_id: number;
  /** The sheet that was stored when the user chose the checklist, and that it replaces. */
  over?: FilledChecklist;
}
type Params = PageParams['HealthcardPage'] & PageParams['CheckSheetPage'] & { typed: Typed };

/** A checklist that is filled in for an order. An order has only one health card, but can have several sheets of each other type. */
@Injectable()
export class OrderSheetState {
  private readonly backend = inject(ChecklistService);
  private readonly uploads = inject(UploadService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<Params>();

  readonly order = this.page.params.order!;
  readonly kind = this.page.params.type ?? 'HEALTH_CARD';
  readonly isHealthCard = this.kind === 'HEALTH_CARD';
  private readonly previous = this.isHealthCard ? this.page.params.healthCardResponse : this.page.params.checksheet;
  private readonly stored = signal(this.page.params.typed?.stored ?? this.previous);

  private readonly chosen = signal(this.page.params.typed?.chosen);
  /** Kept when the user switches to another checklist. */
  private readonly entered = signal<Entered>(this.page.params.typed?.entered ?? {});
  readonly checklists = singlePageList(() => this.load());
  readonly checklist = computed(() => {
    const id = this.chosen()?.checklist_id ?? this.stored()?.check_list.check_list_id;
    return this.checklists.rows().find(({ checklist_id }) => checklist_id === id);
  });
  readonly sections = computed(() => {
    const checklist = this.checklist();
    return checklist && withEntered(sectionsOf(checklist, this.stored()?.check_list), this.entered());
  });

  /** Pictures of the whole vehicle. */
  readonly pictures = new PictureQueue((picture) => this.uploads.upload(picture, { background: true }));
  /** Photos of single checkpoints. A checkpoint refers to its photo by `source` until the photo is stored. */
  private readonly photos = new PictureQueue((picture) => this.uploads.upload(picture, { background: true }));
  private readonly hasOtherPictures = computed(() => String(this.pictures.sources()) !== String(this.stored()?.image_urls ?? []));

  private readonly isDone = signal(false);
  readonly isEdited = computed(() => !this.isDone() && (Object.keys(this.entered()).length > 0 || this.hasOtherPictures()));
  private readonly sent = signal(this.page.params.typed?.sent);

  constructor() {
    const { typed } = this.page.params;
    this.pictures.load(typed?.pictures ?? this.previous?.image_urls ?? []);
    const photos = Object.values(this.entered()).map(({ typed: { image_url = '' } }) => image_url);
    this.photos.load(photos.filter(isPictureData));
    keepTyped(this.page, () => (this.isEdited() ? this.typed() : undefined));
  }

  private typed(): Typed {
    const [entered, pictures] = [this.withAddresses(), this.pictures.sources()];
    return { chosen: this.chosen(), entered, pictures, stored: this.stored(), sent: this.sent() };
  }

  private async load(): Promise<Checklist[]> {
    const [checklists, stored] = await Promise.all([
      this.isHealthCard ? this.backend.getAllCheckListsByGarageId() : this.backend.getCheckSheetByType(this.kind),
      this.latest(),
    ]);
    this.follow(stored);
    // the checklist with this name contains the garage's custom fields for orders
    return checklists.filter(({ check_list_type }) => check_list_type !== 'ORDER');
  }

  private async latest(): Promise<HealthCard | undefined> {
    const sheets = await this.backend.getHealthCardByOrderId(this.order.order_id, this.order.garage_id);
    return sheets.findLast(({ check_list_type }) => check_list_type === this.kind);
  }
  /** Shows what colleagues have stored, except where the user has entered something. */
  private follow(latest: HealthCard | undefined): void {
    this.pictures.follow(this.stored()?.image_urls ?? [], latest?.image_urls ?? []);
    this.stored.set(latest);
  }

  choose(checklist_id: number): void {
    this.chosen.set({ checklist_id, over: this.stored()?.check_list });
  }

  change(task: FilledTask, changes: Partial<FilledTask>): void {
    this.entered.update((entered) => enter(entered, task, changes));
  }

  async addPhoto(task: FilledTask): Promise<void> {
    const photo = await this.uploads.pickPicture();
    if (!photo) return;
    await this.photos.add([photo]);
    this.change(task, { image_url: this.photos.pictures().at(-1)!.source });
  }

  /** Returns undefined for a photo that was stored before. */
  photoOf({ image_url }: Pick<FilledTask, 'image_url'>) {
    return this.photos.pictures().find(({ source }) => source === image_url);
  }

  removePhoto(task: FilledTask): void {
    const photo = this.photoOf(task);
    if (photo) this.photos.remove(photo);
    this.change(task, { image_url: '' });
  }

  /** The user's input, with the URLs of the photos that are already stored. */
  private withAddresses(): Entered {
    const entries = Object.entries(this.entered()).map(([id, { before, typed }]) => {
      const address = this.photoOf(typed)?.address;
      return [id, { before, typed: address ? { ...typed, image_url: address } : typed }];
    });
    return Object.fromEntries(entries) as Entered;
  }

  /** Returns false if something is missing. The user has been told then. */
  async save(): Promise<boolean> {
    const checklist = this.checklist()!;
    if (!hasFinding(this.sections()!)) {
      await this.util.presentToast('Please select at least one checkpoint value.');
      return false;
    }
    if (!(await this.loader.during(uploadAll(this.pictures, this.photos)))) {
      await this.util.presentToast('A picture could not be uploaded. Try again, or remove it.');
      return false;
    }
    const latest = await this.loader.during(this.latest());
    if (!(await this.settle(checklist, latest))) return false;
    const sections = withEntered(sectionsOf(checklist, latest?.check_list), this.withAddresses());
    const request = sheetRequest(this.order, this.kind, checklist, sections);
    if (this.isHealthCard) request.image_urls = this.pictures.addresses();
    // an attempt without a response may already be stored; then it is replaced
    const isReplaced = this.isHealthCard || (this.sent() && latest?.health_card_id !== this.previous?.health_card_id);
    this.sent.set(this.withAddresses());
    await (latest && isReplaced
      ? this.backend.createHealthCardPutV2({ ...request, updated_at: latest.updated_at }, latest.health_card_id)
      : this.backend.createHealthCardV2(request));
    this.isDone.set(true);
    return true;
  }

  /**
   * If a colleague has stored something else, the user decides whose version stays. Returns false if the user wants to look at it first.
   */
  private async settle(checklist: Checklist, latest: HealthCard | undefined): Promise<boolean> {
    const { checklist_id } = checklist;
    const { over } = this.chosen() ?? { over: this.stored()?.check_list };
    const theirs = latest?.check_list;
    this.follow(latest);
    if (!theirs || theirs.check_list_id === checklist_id) return this.settleFindings(sectionsOf(checklist, theirs));
    if (JSON.stringify(theirs) === JSON.stringify(over)) return true;
    this.chosen.set({ checklist_id, over });
    const keepsMine = await this.util.askToKeepMine(t('Saved now: {{texts}}', { texts: theirs.type }));
    if (keepsMine) this.choose(checklist_id);
    if (keepsMine === false) {
      this.chosen.set(undefined);
      this.entered.set({});
    }
    return !!keepsMine;
  }
  private async settleFindings(stored: FilledSection[]): Promise<boolean> {
    const entered = this.withAddresses();
    const conflicts = conflictingTasks(stored, entered, this.sent());
    if (!conflicts.length) return true;
    const keepsMine = await this.util.askToKeepMine(t('You have both changed: {{names}}', { names: conflicts.map(nameOf).join(', ') }));
    if (keepsMine === undefined) return false;
    this.entered.set(resolveConflicts(entered, conflicts, keepsMine));
    return true;
  }
}
