import type { Choice } from '#core/messages/util';
import type { ListedReport, ReportService } from '#backend/reports';
import type { ReportRequest, ReportType } from '#backend/report-ways';
import type { Picked } from './picked';

/** Everything that a report can be made of. */
export interface Answers extends ReportRequest {
  /** Orders whose payment is due count, too. */
  with_due?: boolean;
}
type Member = keyof Answers;

/** What people choose from a list, or in a dialog. */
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

export type PickedAnswers = Partial<Record<Member, Picked>>;

interface Needed {
  /** Said when nothing was chosen. Without it the report is made of all. */
  missing?: string;
  /** Said before what the fields above it lack. */
  first?: true;
}
/** A part of the question. Texts are still to be translated. */
export type Field =
  | ({ kind: 'flags'; flags: readonly (readonly [member: Member, label: string])[] } & Needed)
  | { kind: 'one'; member: Member; label: string; choices: readonly Choice<string | boolean>[] }
  | ({ kind: 'some'; member: Member; label: string; choices: readonly Choice<string | number>[] } & Needed)
  | ({ kind: 'pick'; member: Member; label: string; from: Source } & Needed)
  /** Comes with the page that opened this one. */
  | { kind: 'given'; member: Member; missing: string };

export interface Report {
  /** The report's name among the others of its page. */
  name?: string;
  /** What the chosen days are about. */
  basis?: string | ((answers: Answers) => string);
  type: ReportType;
  /** It has no days to choose. */
  isAsOfToday?: true;
  /** Under which name it is listed, where that isn't its type. */
  listed?: ListedReport;
  /** What is in force until people choose something else. */
  initial?: Answers;
  fields?: readonly Field[];
  /** Makes of what people chose what is asked for. */
  ask?: (answers: Answers) => Answers;
  /** Why these days can't be asked for. */
  refuse?: (answers: Answers) => string | undefined;
  /** How it is asked for, where it has a request of its own. */
  send?: (backend: ReportService, answers: Answers, now: { today: string; garage_id: number }) => Promise<unknown>;
}

export interface ReportPage {
  title: string;
  /** Chosen from the start, where there is no other choice. */
  picked?: PickedAnswers;
  /** The reports that people choose from, or the only one. */
  reports: readonly [Report, ...Report[]];
  /** Several reports can be asked for at once. This is said when none is chosen. */
  together?: string;
  /** Which days are asked for: a period; one that may lie ahead; from today; this week; none. */
  days?: 'ahead' | 'today' | 'week' | 'none';
  /** Asked for without a question first. */
  isAtOnce?: true;
}

export const listedType = ({ type, listed = type }: Report): ListedReport => listed;

/** The first thing that is missing. */
export function missingIn({ fields = [] }: Report, answers: Answers): string | undefined {
  const isEmpty = (member: Member) => {
    const value = answers[member];
    return !value || (Array.isArray(value) && !value.length);
  };
  const members = (field: Field) => (field.kind === 'flags' ? field.flags.map(([member]) => member) : [field.member]);
  const lacking = fields.flatMap((field) => ('missing' in field && members(field).every(isEmpty) ? field : []));
  return (lacking.find((field) => 'first' in field) ?? lacking[0])?.missing;
}

/** What the report is asked for with: what its own fields say, and not what was chosen for another report of the page. */
export function questionOf(report: Report, answers: Answers, days: Pick<Answers, 'from' | 'to'> = {}): Answers {
  const own = (report.fields ?? []).flatMap((field) => (field.kind === 'flags' ? field.flags.map(([member]) => member) : field.member));
  const chosen = Object.fromEntries(own.map((member) => [member, answers[member] ?? report.initial?.[member]])) as Answers;
  const question = { ...report.initial, ...chosen, ...days };
  return report.ask?.(question) ?? question;
}
