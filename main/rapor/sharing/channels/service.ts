/*
 * Registers the routes that draft a share and carry it out by e-mail, WhatsApp or clipboard. For
 * the three channels prepare looks up the report, does the sharing and resolves to an outcome; log
 * then records that outcome and returns its output to the caller. A failure returned as an outcome
 * is therefore logged, while a rejection in prepare leaves no outcome to record. The draft route
 * only reads, and so has no prepare step.
 */
import {
  type ClipboardShare,
  type EmailShare,
  paylasimEposta,
  paylasimPano,
  paylasimTaslak,
  paylasimWhatsapp,
  type ShareDraft,
  type WhatsappShare,
} from '#shared/contracts/rapor/share.ts';
import { buildBody, buildSubject, buildWhatsappMessage, sizeWarning } from '#shared/rapor/sharing/texts.ts';
import { normalizePhone } from '#shared/text/phone.ts';
import { listEmailContacts, listPhoneContacts } from '../../../db/stores/rapor/contacts.ts';
import type { HandlerContext } from '../../../router/context.ts';
import type { Router } from '../../../router/router.ts';
import type { ServiceDeps } from '../../../service-deps.ts';
import { customerAccessOf } from '../../../users/customer-access.ts';
import { scopeViewerOf } from '../../open-results.ts';
import { requireShareableReport } from '../../output/saved-reports.ts';
import { logOutcome, type ShareOutcome, shareDepsOf } from '../outcome.ts';
import { shareInfoOf } from '../share-info.ts';
import { shareByClipboard } from './clipboard.ts';
import { shareByEmail } from './email.ts';
import { shareByWhatsapp } from './whatsapp.ts';

export function registerChannels(router: Router, deps: ServiceDeps): void {
  router.handle(paylasimTaslak, draft);
  router.handle(paylasimEposta, log<EmailShare>, {
    prepare: ({ reportId, ...message }, ctx) =>
      // The account is the installation's, also for a report of the temporary company.
      shareByEmail(
        deps.database.db,
        shareDepsOf(deps),
        requireShareableReport(ctx, reportId, { requireFile: true }),
        message,
      ),
  });
  router.handle(paylasimWhatsapp, log<WhatsappShare>, {
    // An absent phone passes through as it is, and only a given one is normalized, so the channel
    // gets a single form of number.
    prepare({ reportId, phone, ...request }, ctx) {
      const report = requireShareableReport(ctx, reportId, { requireFile: true });
      return shareByWhatsapp(shareDepsOf(deps), report, {
        ...request,
        phone: phone && normalizePhone(phone),
      });
    },
  });
  router.handle(paylasimPano, log<ClipboardShare>, {
    prepare({ reportId, what }, ctx) {
      // The summary is built from the report's record, so it can still be copied after the file
      // was moved or overwritten.
      const report = requireShareableReport(ctx, reportId, { requireFile: what === 'dosya' });
      return shareByClipboard(ctx.db, shareDepsOf(deps), report, what);
    },
  });
}

/**
 * The report is looked up again without asking for its file: the share has already happened, and a
 * file that vanished meanwhile must not keep it out of the log.
 */
function log<Output>(
  { reportId }: { reportId: string },
  ctx: HandlerContext,
  outcome: ShareOutcome<Output>,
): Output {
  return logOutcome(ctx, requireShareableReport(ctx, reportId, { requireFile: false }), outcome);
}

/**
 * Needs no file, so a text can be drafted for a report whose file is gone. Access to the report is
 * still checked.
 */
function draft({ reportId }: { reportId: string }, ctx: HandlerContext): ShareDraft {
  const report = requireShareableReport(ctx, reportId, { requireFile: false });
  const info = shareInfoOf(ctx.db, report);
  // A report without a company has null here, which becomes undefined for the query. The viewer's
  // scope is added so the list follows what this user may see.
  const phoneContacts = listPhoneContacts(ctx.db, {
    companyId: report.companyId ?? undefined,
    ...scopeViewerOf(ctx),
  });
  // Without customer access, contacts whose source is musteri are filtered out below and the other
  // phone contacts stay.
  const { allowed } = customerAccessOf(ctx);
  return {
    subject: buildSubject(info),
    // Whoever sends it signs it, whoever made the report.
    body: buildBody({ ...info, createdByName: ctx.requireUser().displayName }),
    whatsappMessage: buildWhatsappMessage(info),
    sizeWarning: sizeWarning(report.sizeBytes),
    emailContacts: listEmailContacts(ctx.db),
    phoneContacts: phoneContacts.filter(({ source }) => allowed || source !== 'musteri'),
  };
}
