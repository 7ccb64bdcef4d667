import { Component, DestroyRef, effect, inject, input } from '@angular/core';
import { localTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { CsvService, type CsvErrorReason, type CsvUpload, type PriceOwner } from '#backend/catalogue-csv';
import type { CsvType } from '#backend/value-types';
import { formatAmount } from '#rules/money/rounding';

const STATUSES: Record<CsvUpload['status'], string> = {
  PENDING: text('In progress'),
  COMPLETED: text('Completed'),
  FAILED: text('Failed'),
};
const REASONS: Record<CsvErrorReason, string> = {
  MISSING: text('is empty'),
  NOT_A_NUMBER: text('is not a number'),
  UNCLEAR_NUMBER: text('could mean two different numbers: leave out the thousands separators'),
  TOO_LOW: text('is too low'),
  SHORTENED: text('was shortened by the spreadsheet: format the column as text'),
  TOO_LONG: text('is too long'),
  TOO_MANY_CELLS: text('more cells than columns: put texts that contain a separator in quotation marks'),
  UNKNOWN: text("doesn't exist"),
  SEVERAL: text('matches several entries: add the number'),
  OUTDATED: text('changed since the file was exported: export again and repeat the count'),
  NOT_ALLOWED: text("you can't change this"),
};

/** In ms. The backend needs about this time for a usual file. */
const RELOAD_PAUSE_MS = 3000;

/** Lists previous uploads, each with the rows that were refused. */
@Component({
  selector: 'app-upload-history',
  imports: [ListEndComponent],
  template: `
    @if (uploads.rows().length) {
      <table class="vm-table">
        <thead>
          <tr>
            <th>{{ t('File') }}</th>
            <th>{{ t('Status') }}</th>
            <th>{{ t('Uploaded') }}</th>
          </tr>
        </thead>
        @for (upload of uploads.rows(); track upload.id) {
          <tbody>
            <tr>
              <td>
                <bdi>{{ upload.file_name }}</bdi>
              </td>
              <td>{{ t(STATUSES[upload.status]) }}</td>
              <td>
                <bdi>{{ timeOf(upload) }}</bdi>
              </td>
            </tr>
            @if (upload.faults?.length) {
              <tr class="notes vm-due">
                <td colspan="3">
                  {{ t('Not imported:') }}
                  <ul>
                    @for (error of upload.faults; track $index) {
                      <li>
                        {{ t('Row') }} {{ error.row }}: <bdi>{{ error.column }}</bdi> {{ t(REASONS[error.reason]) }}
                      </li>
                    }
                    @if (hiddenCount(upload.faults, upload.fault_count); as count) {
                      <li>{{ t('Others:') }} {{ count }}</li>
                    }
                  </ul>
                </td>
              </tr>
            }
            @if (upload.repriced?.length) {
              <tr class="notes">
                <td colspan="3">
                  {{ t('Selling prices recalculated from purchase price and margin:') }}
                  <ul>
                    @for (part of upload.repriced; track part.row) {
                      <li>
                        {{ t('Row') }} {{ part.row }}: <bdi>{{ part.part_name }}</bdi>&ngsp;
                        <span dir="ltr">{{ formatAmount(part.from) }} → {{ formatAmount(part.to) }}</span>
                      </li>
                    }
                    @if (hiddenCount(upload.repriced, upload.repriced_count); as count) {
                      <li>{{ t('Others:') }} {{ count }}</li>
                    }
                  </ul>
                </td>
              </tr>
            }
          </tbody>
        }
      </table>
    }
    <app-list-end [list]="uploads" emptyIcon="upload" [emptyText]="t('Nothing has been uploaded yet')" />
  `,
  styles: `
    .vm-table {
      background: var(--vm-card);
      font-size: var(--vm-13);
    }
    td:first-child {
      overflow-wrap: anywhere;
    }
    .notes > td {
      padding-top: 0;
      border: 0;
    }
    ul {
      margin: 4px 0;
      padding-inline-start: 20px;
    }
  `,
})
export class UploadHistoryComponent {
  private readonly csv = inject(CsvService);
  private readonly garage = inject(StorageService).garage;
  readonly csvType = input.required<CsvType>();
  readonly owner = input<PriceOwner>({});
  readonly STATUSES = STATUSES;
  readonly REASONS = REASONS;
  readonly formatAmount = formatAmount;
  readonly t = t;

  readonly uploads = reloadingList(
    () => ({ type: this.csvType(), owner: this.owner() }),
    async (page, { type, owner }) => {
      const { content: rows, last } = await this.csv.getCsvUploadHistory(this.garage.garage_id, type, page, owner);
      return { rows, last };
    },
    'id',
  );

  constructor() {
    let waiting: ReturnType<typeof setTimeout> | undefined;
    effect(() => {
      if (!this.uploads.rows().some(({ status }) => status === 'PENDING')) return;
      clearTimeout(waiting);
      waiting = setTimeout(() => void this.uploads.reload({ keepRows: true }), RELOAD_PAUSE_MS);
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(waiting));
  }

  timeOf({ created_at }: CsvUpload): string {
    return localTime(created_at, this.garage.time_zone);
  }

  hiddenCount(shown: readonly unknown[] = [], count = 0): number {
    return count - shown.length;
  }
}
