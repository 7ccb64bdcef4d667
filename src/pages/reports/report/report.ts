import type { Choice } from '#core/messages/util';
import type { ListedReportType, ReportService } from '#backend/reports';
import type { ReportRequest, ReportType } from '#backend/report-endpoints';
import type { PickedAnswer } from './picked';

/** All values that a report can be requested with. */
export interface Answers extends ReportRequest {
  /** Whether orders with a payment due are included. */
  with_due?: boolean;
}
type Member = keyof Answers;

/** What users can choose in a dialog. */
export type Source =
  | 'customer'
  | 'customerTags'
  | 'expenseHead'
  | 'garageTags'
  | 'outletTags'
  | 'outletTechnicians'
  | 'partCategory'
  | 'serviceCategory'
  | 'technicians'
  | 'vendor'
  | 'vendors';

export type PickedAnswers = Partial<Record<Member, PickedAnswer>>;

interface Requirement {
  /** The message if nothing was chosen. Without it, the field is optional. */
  missing?: string;
  /** Whether this message is shown before those of the fields above. */
  first?: true;
}
/** A field of the form. Its texts are translated when they are shown. */
export type Field =
  | ({ kind: 'flags'; flags: readonly (readonly [member: Member, label: string])[] } & Requirement)
  | { kind: 'one'; member: Member; label: string; choices: readonly Choice<string | boolean>[] }
  | ({ kind: 'some'; member: Member; label: string; choices: readonly Choice<string | number>[] } & Requirement)
  | ({ kind: 'pick'; member: Member; label: string; from: Source } & Requirement)
  /** Set by the page that opened the report. */
  | { kind: 'preset'; member: Member; missing: string };

export interface Report {
  /** The name of the report, if its page offers several. */
  name?: string;
  /** What the chosen period refers to, such as the invoice date. */
  basis?: string | ((answers: Answers) => string);
  type: ReportType;
  /** Whether the report is about the current state, so that no period can be chosen. */
  isAsOfToday?: true;
  /** The type under which the report is listed, if it isn't its own. */
  listed?: ListedReportType;
  /** The answers until the user changes them. */
  initial?: Answers;
  fields?: readonly Field[];
  /** Converts the user's answers to the values of the request. */
  toRequest?: (answers: Answers) => Answers;
  /** Why the report can't be requested with these answers. */
  refuse?: (answers: Answers) => string | undefined;
  /** Sends the request, if the report has a different one. */
  send?: (backend: ReportService, answers: Answers, context: { today: string; garage_id: number }) => Promise<unknown>;
}

export interface ReportPage {
  title: string;
  /** Preselected, if there is only one choice. */
  picked?: PickedAnswers;
  /** The reports that the user chooses from, or a single one. */
  reports: readonly [Report, ...Report[]];
  /** Set if several reports can be requested at once. The message if the user has chosen none. */
  together?: string;
  /**
   * The period of the request: one that may be in the future, from today, this week or none. By default, the user chooses a period in the
   * past.
   */
  days?: 'ahead' | 'today' | 'week' | 'none';
  /** Whether the report is requested without a confirmation. */
  isAtOnce?: true;
}

export const listedType = ({ type, listed = type }: Report): ListedReportType => listed;

/** The message for the first missing answer. */
export function missingIn({ fields = [] }: Report, answers: Answers): string | undefined {
  const isEmpty = (member: Member) => {
    const value = answers[member];
    return !value || (Array.isArray(value) && !value.length);
  };
  const members = (field: Field) => (field.kind === 'flags' ? field.flags.map(([member]) => member) : [field.member]);
  const missingFields = fields.flatMap((field) => ('missing' in field && members(field).every(isEmpty) ? field : []));
  return (missingFields.find((field) => 'first' in field) ?? missingFields[0])?.missing;
}

/** The values of the request. They include only the report's own fields, not the answers for other reports of the page. */
export function requestOf(report: Report, answers: Answers, days: Pick<Answers, 'from' | 'to'> = {}): Answers {
  const own = (report.fields ?? []).flatMap((field) => (field.kind === 'flags' ? field.flags.map(([member]) => member) : field.member));
  const chosen = Object.fromEntries(own.map((member) => [member, answers[member] ?? report.initial?.[member]])) as Answers;
  const request = { ...report.initial, ...chosen, ...days };
  return report.toRequest?.(request) ?? request;
}
