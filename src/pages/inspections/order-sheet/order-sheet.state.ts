import { computed, inject, Injectable, signal } from '@angular/core';
import { keepTyped } from '#core/typed/keep-typed';
import { LoaderService } from '#core/backend/loader';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { UtilService } from '#core/messages/util';
import { wholeList } from '#shared/paged-list';
import { type Checklist, ChecklistService, type FilledTask, type HealthCard } from '#backend/checklists';
import { allStored, PictureQueue } from '#blocks/files/picture-queue';
import { isPictureData } from '#rules/files/picture-rules';
import { UploadService } from '#blocks/files/upload.service';
import { changeTask, type FilledSection, hasFinding, sectionsOf, sheetRequest } from './filled-checklist';

/** What was entered and isn't stored. */
interface Typed {
  checklist?: number;
  sections: Record<number, FilledSection[]>;
  pictures: string[];
}
type Params = PageParams['HealthcardPage'] & PageParams['CheckSheetPage'] & { typed: Typed };

/** A checklist that is filled in for an order. An order has one health card; a sheet of another kind is stored beside the former ones. */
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
  private readonly former = this.isHealthCard ? this.page.params.healthCardResponse : this.page.params.checksheet;
  private readonly stored = signal(this.former);

  private readonly chosenId = signal(this.page.params.typed?.checklist);
  /** What was entered, by checklist: a look at another one loses nothing. */
  private readonly entered = signal(this.page.params.typed?.sections ?? {});
  readonly checklists = wholeList(() => this.load());
  readonly checklist = computed(() => {
    const id = this.chosenId() ?? this.stored()?.check_list.check_list_id;
    return this.checklists.rows().find(({ checklist_id }) => checklist_id === id);
  });
  readonly sections = computed(() => {
    const checklist = this.checklist();
    return checklist && (this.entered()[checklist.checklist_id] ?? sectionsOf(checklist, this.stored()?.check_list));
  });

  /** Pictures of the whole vehicle. */
  readonly pictures = new PictureQueue((picture) => this.uploads.upload(picture, { background: true }));
  /** Pictures of single checkpoints, which hold their `source` until they are stored. */
  private readonly photos = new PictureQueue((picture) => this.uploads.upload(picture, { background: true }));
  private readonly hasOtherPictures = computed(() => String(this.pictures.sources()) !== String(this.stored()?.image_urls ?? []));

  private readonly isDone = signal(false);
  readonly isEdited = computed(() => !this.isDone() && (Object.keys(this.entered()).length > 0 || this.hasOtherPictures()));
  /** An attempt failed that may have been stored all the same. */
  private isUnsure = false;

  constructor() {
    const { typed } = this.page.params;
    this.pictures.load(typed?.pictures ?? this.former?.image_urls ?? []);
    const tasks = Object.values(this.entered()).flatMap((sections) => sections.flatMap((section) => section.tasks));
    this.photos.load(tasks.flatMap(({ image_url = '' }) => (isPictureData(image_url) ? image_url : [])));
    keepTyped(this.page, () => (this.isEdited() ? this.typed() : undefined));
  }

  private typed(): Typed {
    const sections = Object.entries(this.entered()).map(([id, entered]) => [id, this.withAddresses(entered)] as const);
    return { checklist: this.checklist()?.checklist_id, sections: Object.fromEntries(sections), pictures: this.pictures.sources() };
  }

  private async load(): Promise<Checklist[]> {
    const [checklists, stored] = await Promise.all([
      this.isHealthCard ? this.backend.getAllCheckListsByGarageId() : this.backend.getCheckSheetByType(this.kind),
      this.latest(),
    ]);
    const keepsPictures = this.hasOtherPictures();
    this.stored.set(stored);
    if (!keepsPictures) this.pictures.load(stored?.image_urls ?? []);
    // the checklist of this name holds the garage's own fields of an order
    return checklists.filter(({ check_list_type }) => check_list_type !== 'ORDER');
  }

  private async latest(): Promise<HealthCard | undefined> {
    const sheets = await this.backend.getHealthCardByOrderId(this.order.order_id, this.order.garage_id);
    return sheets.findLast(({ check_list_type }) => check_list_type === this.kind);
  }

  choose(id: number): void {
    this.chosenId.set(id);
  }

  change({ id }: FilledTask, changes: Partial<FilledTask>): void {
    const { checklist_id } = this.checklist()!;
    const sections = changeTask(this.sections()!, id, changes);
    this.entered.update((entered) => ({ ...entered, [checklist_id]: sections }));
  }

  async addPhoto(task: FilledTask): Promise<void> {
    const photo = await this.uploads.pickPicture();
    if (!photo) return;
    await this.photos.add([photo]);
    this.change(task, { image_url: this.photos.pictures().at(-1)!.source });
  }

  /** Undefined for a photo that was stored before. */
  photoOf({ image_url }: FilledTask) {
    return this.photos.pictures().find(({ source }) => source === image_url);
  }

  removePhoto(task: FilledTask): void {
    const photo = this.photoOf(task);
    if (photo) this.photos.remove(photo);
    this.change(task, { image_url: '' });
  }

  private withAddresses(sections: FilledSection[]): FilledSection[] {
    const withAddress = (task: FilledTask) => ({ ...task, image_url: this.photoOf(task)?.address ?? task.image_url });
    return sections.map((section) => ({ ...section, tasks: section.tasks.map(withAddress) }));
  }

  /** False when something is missing; the user has been told. */
  async save(): Promise<boolean> {
    const checklist = this.checklist()!;
    if (!hasFinding(this.sections()!)) {
      await this.util.presentToast('Please select atleast one check point value.');
      return false;
    }
    if (!(await this.loader.during(allStored(this.pictures, this.photos)))) {
      await this.util.presentToast('A picture could not be uploaded. Try again, or take it out.');
      return false;
    }
    const request = sheetRequest(this.order, this.kind, checklist, this.withAddresses(this.sections()!));
    if (this.isHealthCard) request.image_urls = this.pictures.addresses();
    const replaced = await this.loader.during(this.replaced());
    try {
      await (replaced ? this.backend.createHealthCardPutV2(request, replaced.health_card_id) : this.backend.createHealthCardV2(request));
    } catch (error) {
      this.isUnsure = true;
      throw error;
    }
    this.isDone.set(true);
    return true;
  }

  /**
   * The stored sheet that this one replaces, asked for at the last moment: a colleague, or an attempt whose answer was lost, may have
   * stored one since the page was opened.
   */
  private async replaced(): Promise<HealthCard | undefined> {
    if (!this.isHealthCard && !this.isUnsure) return undefined;
    const latest = await this.latest();
    return this.isHealthCard || latest?.health_card_id !== this.former?.health_card_id ? latest : undefined;
  }
}
