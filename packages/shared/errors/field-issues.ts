import { ZvError } from './zv-error.ts';

/** What is wrong with one field of a form; `path` joins nested names by dots. */
export interface FieldIssue {
  path: string;
  message: string;
}

const isFieldIssue = (value: unknown): value is FieldIssue =>
  typeof value === 'object' &&
  value !== null &&
  'path' in value &&
  typeof value.path === 'string' &&
  'message' in value &&
  typeof value.message === 'string';

/** The field issues that a validation error brought along. */
export function fieldIssuesOf(failure: unknown): FieldIssue[] {
  if (!(failure instanceof ZvError) || failure.code !== 'DOGRULAMA') return [];
  const { details } = failure;
  if (typeof details !== 'object' || details === null || !('issues' in details)) return [];
  return Array.isArray(details.issues) ? details.issues.filter(isFieldIssue) : [];
}

/** One refusal for all fields that are wrong, so that the form marks them at once. */
export const fieldErrors = (issues: readonly FieldIssue[]): ZvError =>
  new ZvError('DOGRULAMA', issues.map(({ message }) => message).join(' '), { issues });

interface FieldRefusal {
  /** The sentence at the field when it says less than the message. */
  issue?: string;
  details?: Record<string, unknown>;
}

/** A refusal that the window shows at one field of its form. */
export const fieldError = (path: string, message: string, { issue, details }: FieldRefusal = {}): ZvError =>
  new ZvError('DOGRULAMA', message, { ...details, issues: [{ path, message: issue ?? message }] });
