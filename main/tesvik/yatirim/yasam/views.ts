/*
 * Answers the read side of the lifecycle: an overview with a card for each certificate, the detail
 * of one certificate, and the choices that forms offer. Certificates are loaded first, then the
 * bundles of their records, and lifecycleInputOf turns both into the input that evaluateLifecycle
 * judges as of today. The overview keeps a summary of that result, whereas lifecycleOf joins it
 * with the records, the supports and their links. Nothing is written here. Overview and detail
 * both depend on loadBundles returning a bundle for each certificate it was given.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  YasamOzeti,
  yasamDetail,
  yasamOverview,
  yasamReference,
} from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  ENTERPRISE_SCALE_LABELS,
  ENTERPRISE_SCALES,
  NACE_CLASSIFICATION_LABELS,
  NACE_CLASSIFICATIONS,
} from '#shared/tesvik/veri/assessment-choices.ts';
import { buildEtuysChecklist } from '#shared/tesvik/yatirim/yasam/etuys.ts';
import {
  LIFECYCLE_EVENT_KINDS,
  LIFECYCLE_EVENT_LABELS,
  OFFICIAL_EVENT_KINDS,
} from '#shared/tesvik/yatirim/yasam/event-kinds.ts';
import { evaluateLifecycle } from '#shared/tesvik/yatirim/yasam/lifecycle.ts';
import { ETUYS_NOTE, LIFECYCLE_STAGES } from '#shared/tesvik/yatirim/yasam/stages.ts';
import { SUPPORT_TYPE_DEFINITIONS } from '#shared/tesvik/yatirim/yasam/support-types.ts';
import {
  COMBINATION_RULES,
  checkCombinations,
  evaluateSupport,
  totalSupportWorkflows,
} from '#shared/tesvik/yatirim/yasam/supports.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import {
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../../db/stores/tesvik/yatirim/certificates.ts';
import { countUnlinkedAssessments } from '../../../db/stores/tesvik/yatirim/lifecycle.ts';
import { companyNames } from '../../../karar/kayitli/stored.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../../router/context.ts';
import { requireIncentiveCertificate } from '../certificates.ts';
import { companyNameOf, UNKNOWN_COMPANY } from '../forms.ts';
import { type Bundle, lifecycleInputOf, loadBundles, toSupportInput, usedOf } from './bundles.ts';

/**
 * Typed with plain strings as keys, so that any stage code can be looked up; the overview shows
 * the code itself where no name is found.
 */
const stageNames = new Map<string, string>(LIFECYCLE_STAGES.map(({ code, name }) => [code, name]));

/**
 * Refuses when a bundle is absent, because an empty one would show a certificate without records
 * or warnings as if that were its real state.
 */
function bundleOf(bundles: ReadonlyMap<string, Bundle>, { id }: IncentiveCertificateRow): Bundle {
  const bundle = bundles.get(id);
  if (!bundle) throw new ZvError('BULUNAMADI', 'Belge kayıtları yüklenemedi.');
  return bundle;
}

/**
 * Picks one sentence by urgency: no certificates, then risks, then cautions, then nothing open.
 * Three cards of which one is at risk and one at caution give the sentence with 3, 1 and 1.
 * Unlinked assessments are mentioned only when there are no cards at all.
 */
function headlineOf(cards: YasamOzeti['cards'], unlinked: number): string {
  // A card has a single level, so no certificate is counted under both risk and caution.
  const at = (level: string) => cards.filter((card) => card.level === level).length;
  const [count, risky, doubtful] = [cards.length, at('risk'), at('dikkat')];
  if (!count)
    return unlinked
      ? `Henüz teşvik belgesi kaydı yok; ${unlinked} başvuru öncesi değerlendirme kaydı bekliyor. Belge çıkınca Teşvik Belgeleri ve DİİB ekranından kaydedip değerlendirmeyi belgeye bağlayın.`
      : 'Henüz teşvik belgesi veya değerlendirme kaydı yok. Başlamak için Başvuru ve değerlendirme sekmesinden yatırım bilgilerini girin ya da Teşvik Belgeleri ve DİİB ekranından belgenizi kaydedin.';
  if (risky)
    return `${count} belgeden ${risky} tanesinde risk uyarısı, ${doubtful} tanesinde dikkat uyarısı var; önce risk uyarılı belgelere bakın.`;
  return doubtful
    ? `${count} belgeden ${doubtful} tanesinde dikkat edilecek nokta var; risk uyarısı yok.`
    : `${count} belgede açık uyarı yok; sonraki adımları belge kartlarında görebilirsiniz.`;
}

/** What the views read of a call, or of a report that is built. */
export type ViewContext = Pick<HandlerContext, 'db' | 'scope' | 'nowDate'>;

export function overview(
  { companyId }: InputOf<typeof yasamOverview>,
  ctx: ViewContext,
): ResultOf<typeof yasamOverview> {
  const asOf = todayOf(ctx);
  // Without a company this covers every company within the user's reach. Certificates, names and
  // the count of assessments all use this one list, so the headline cannot count what the user may
  // not see.
  const companyIds = companyIdsInReach(ctx, companyId);
  // Cancelled certificates stay on the overview because they still take their closing events;
  // archived ones are left out.
  const certificates = listIncentiveCertificates(ctx.db, {
    companyIds,
    statuses: ['aktif', 'tamamlandi', 'iptal'],
  });
  // Loads the records of all certificates in one call, so the loop below needs no query of its
  // own.
  const bundles = loadBundles(ctx.db, certificates, asOf);
  const names = companyNames(ctx.db, companyIds);
  const cards = certificates.map((certificate) => {
    const bundle = bundleOf(bundles, certificate);
    // Risks and the stage code are taken out of the spread because the card carries them in
    // another form. The first risk shown is the first of level 'risk', or else whatever leads the
    // list: with a caution before a risk, the count is 2 and the message is the risk's.
    const { risks, current, ...progress } = evaluateLifecycle(lifecycleInputOf(certificate, bundle, asOf));
    return {
      ...progress,
      certificateId: certificate.id,
      companyId: certificate.companyId,
      companyName: names.get(certificate.companyId) ?? UNKNOWN_COMPANY,
      certificateNo: certificate.certificateNo,
      subject: certificate.subject,
      status: certificate.status,
      currentStage: stageNames.get(current) ?? current,
      riskCount: risks.length,
      firstRisk: (risks.find(({ level }) => level === 'risk') ?? risks[0])?.message ?? null,
      nextStep: progress.nextActions[0]?.detail ?? null,
      supportCount: bundle.supports.filter(({ status }) => status === 'aktif').length,
    };
  });
  const assessmentsWithoutCertificate = countUnlinkedAssessments(ctx.db, companyIds);
  return {
    asOf,
    headline: headlineOf(cards, assessmentsWithoutCertificate),
    cards,
    assessmentsWithoutCertificate,
  };
}

export function detail(
  { companyId, certificateId }: InputOf<typeof yasamDetail>,
  ctx: HandlerContext,
): ResultOf<typeof yasamDetail> {
  // Goes through the same evaluation as a card, with a list of one certificate, so detail and
  // overview cannot judge it differently.
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: certificateId });
  const bundle = bundleOf(loadBundles(ctx.db, [certificate], todayOf(ctx)), certificate);
  // Figures are converted for the wire only here; lifecycleOf returns them unconverted to whoever
  // calls it. The certificate is added last, with the company name it does not carry itself.
  return figuresToCappedDto({
    ...lifecycleOf(certificate, bundle, todayOf(ctx)),
    certificate: { ...certificate, companyName: companyNameOf(ctx, companyId) },
  });
}

/** The lifecycle of one certificate with its records. */
export function lifecycleOf(certificate: IncentiveCertificateRow, bundle: Bundle, asOf: string) {
  const input = lifecycleInputOf(certificate, bundle, asOf);
  // These two are summaries of the evaluation. They are renamed below, since the result also
  // carries the machine and employment rows under the plain names.
  const { machines, employment, ...lifecycle } = evaluateLifecycle(input);
  // Only active workflows are evaluated, totalled and checked for combinations; cancelled ones are
  // returned apart, as bare records.
  const supports = bundle.supports.filter(({ status }) => status === 'aktif');
  // Each evaluation keeps its record and the links that name it. Only the tax reduction is given
  // the use found in the bundle; for the other types ledgerUse is null.
  const evaluations = supports.map((record) => ({
    record,
    links: bundle.links.filter(({ supportId }) => supportId === record.id),
    ...evaluateSupport(
      {
        ...toSupportInput(record),
        ledgerUse: record.supportType === 'vergi_indirimi' ? usedOf(certificate, bundle.uses) : null,
      },
      asOf,
    ),
  }));
  // The checklist is built from the same events that were evaluated. The combination rules apply
  // to regime 9903 alone: other certificates are checked against an empty list of rules.
  return {
    ...lifecycle,
    asOf,
    application: bundle.life.application,
    etuys: buildEtuysChecklist(input.events, lifecycle.stages),
    supports: evaluations,
    supportTotals: totalSupportWorkflows(evaluations),
    combinations: checkCombinations(
      supports.map(toSupportInput),
      bundle.spendings,
      certificate.regime === '9903' ? COMBINATION_RULES : [],
    ),
    cancelledSupports: bundle.supports.filter(({ status }) => status !== 'aktif'),
    events: bundle.events,
    machines: bundle.machines,
    machineSummary: machines,
    employment: bundle.employment,
    employmentSummary: employment,
  };
}

/**
 * Keeps the order of the codes, which is the order in which a form receives them. The type of
 * `labels` demands a label for each code.
 */
const choices = <Code extends string>(codes: readonly Code[], labels: Readonly<Record<Code, string>>) =>
  codes.map((code) => ({ code, label: labels[code] }));

/**
 * Takes neither input nor context, since all of it comes from constants. A support type counts as
 * expense based exactly when it has a spending tag, and an event kind is official when it is in
 * the list that addEvent also consults.
 */
export const referenceOf = (): ResultOf<typeof yasamReference> => ({
  stages: [...LIFECYCLE_STAGES],
  supportTypes: SUPPORT_TYPE_DEFINITIONS.map((type) => ({
    ...type,
    expenseBased: type.spendingTag !== null,
  })),
  eventKinds: choices(LIFECYCLE_EVENT_KINDS, LIFECYCLE_EVENT_LABELS).map((kind) => ({
    ...kind,
    official: OFFICIAL_EVENT_KINDS.includes(kind.code),
  })),
  etuysNote: ETUYS_NOTE,
  naceClassifications: choices(NACE_CLASSIFICATIONS, NACE_CLASSIFICATION_LABELS),
  scales: choices(ENTERPRISE_SCALES, ENTERPRISE_SCALE_LABELS),
});
