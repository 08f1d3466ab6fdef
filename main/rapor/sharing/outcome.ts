/*
 * Gives the share channels a common outcome and turns it into a share log row and an audit entry.
 * A channel builds a ShareOutcome, directly or through failedShare, and logOutcome records it and
 * hands back only the part meant for the window.
 */
import type { RepoContext } from '../../db/history/save.ts';
import type { ShareChannel, ShareResult } from '../../db/schema/index.ts';
import type { GeneratedReportRow } from '../../db/stores/rapor/generated-reports.ts';
import { insertShareLog, type ShareLogRow } from '../../db/stores/rapor/share-log.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import type { PlatformAdapters } from '../../runtime/platform/platform.ts';
import type { ServiceDeps } from '../../service-deps.ts';

/**
 * Counted in UTF-16 units: of a 620-unit error the log keeps the first 500, while the window still
 * gets the whole message.
 */
const ERROR_TEXT_MAX_LENGTH = 500;

/** What the channels reach of the computer. */
export interface ShareDeps
  extends Pick<PlatformAdapters, 'share' | 'networkEnabled' | 'keyProtector' | 'copyToClipboard'> {
  logger: Logger;
}

/**
 * The spread reads the platform's properties once, so networkEnabled has the value of the moment
 * this was called.
 */
export const shareDepsOf = ({ yonetim, logger }: ServiceDeps): ShareDeps => ({ ...yonetim.platform, logger });

/** How an attempt to share went: the window's answer, and what the log keeps. */
export interface ShareOutcome<Output> {
  output: Output;
  channel: ShareChannel;
  result: ShareResult;
  recipients: string | null;
  errorText: string | null;
}

/**
 * One sentence serves twice, as the window's answer and as the log's errorText, so it must be fit
 * for a user to read.
 */
export const failedShare = (
  channel: ShareChannel,
  recipients: string | null,
  message: string,
): ShareOutcome<{ status: 'hata'; message: string }> => ({
  output: { status: 'hata', message },
  channel,
  result: 'hata',
  recipients,
  errorText: message,
});

export const writeShareLog = (
  { db, userId, now }: RepoContext,
  { id, companyId, fileName, sha256 }: GeneratedReportRow,
  { channel, result, recipients, errorText }: ShareOutcome<unknown>,
): ShareLogRow =>
  insertShareLog(db, {
    userId,
    generatedReportId: id,
    companyId,
    fileName,
    sha256,
    channel,
    result,
    recipientSummary: recipients,
    errorText: errorText?.slice(0, ERROR_TEXT_MAX_LENGTH),
    createdAt: now,
    createdBy: userId,
  });

/**
 * The error text and the user are left out here; the company reaches the audit entry beside this
 * object, in logOutcome.
 */
export function shareAuditAfter(entry: ShareLogRow) {
  const { generatedReportId, fileName, sha256, channel, recipientSummary, result } = entry;
  return { generatedReportId, fileName, sha256, channel, recipientSummary, result };
}

export function logOutcome<Output>(
  ctx: HandlerContext,
  report: GeneratedReportRow,
  outcome: ShareOutcome<Output>,
): Output {
  // The row has to be written first, because the audit entry points to it by its id.
  const entry = writeShareLog(ctx.repo, report, outcome);
  ctx.audit({
    entityTable: 'share_log',
    entityId: entry.id,
    companyId: report.companyId,
    after: shareAuditAfter(entry),
  });
  return outcome.output;
}
