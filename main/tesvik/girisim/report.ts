/*
 * Defines the report on startup, intellectual-property and investment-duty records and registers
 * it together with its document summary. The build first settles which companies and which day are
 * covered, then has three views computed for exactly that scope. Their nested rows are flattened
 * into lists, so that each income, task or investment still carries its parent record. The tables,
 * the calculation steps and the views with their paths then go to tellViews, which arranges the
 * document. Nothing is calculated here: amounts and reasons are taken from the views as they are.
 */
import { COMPANY_PARAM } from '#shared/rapor/params.ts';
import { GIRIS_BADGE_STATE_LABELS } from '#shared/tesvik/girisim/badge.ts';
import {
  GIRIS_DEAL_KIND_LABELS,
  GIRIS_DEAL_PHASE_LABELS,
  GIRIS_SHARE_PHASE_LABELS,
} from '#shared/tesvik/girisim/deal-values.ts';
import {
  GIRIS_IP_DECISION_LABELS,
  GIRIS_IP_INCOME_KIND_LABELS,
  GIRIS_IP_STAGE_LABELS,
  GIRIS_IP_TYPE_LABELS,
} from '#shared/tesvik/girisim/ip-values.ts';
import { GIRIS_PATHS, GIRIS_REPORT_CODE } from '#shared/tesvik/girisim/targets.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { buildFikriHaklarView } from './ip-view.ts';
import { buildYukumlulukView } from './obligation-view.ts';
import { cellOf, recordTable, reportScope, stepsTable, tellViews } from './report-parts.ts';
import { buildGirisimlerView } from './startup-view.ts';

const TITLE = 'Girişim, fikrî hak ve sermaye yükümlülüğü';

/**
 * The company parameter is made optional, which is what lets reportScope cover all companies in
 * the user's reach when none is chosen.
 */
const girisReport: ReportDefinition = {
  code: GIRIS_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Finansman kayıtları ve yatırımcı indirimi, teknogirişim rozeti, çalışan payları, fikrî haklar ve girişim sermayesi yükümlülüğü; adımları ve yasal değerleriyle.',
  permission: 'read',
  params: [{ ...COMPANY_PARAM, required: false }],
  build(params, ctx) {
    // Has to come first: it checks access to each company, and the views below read by the ids it
    // returns. It also leaves archived records out.
    const scope = reportScope(params, ctx);
    const startups = buildGirisimlerView(ctx.db, scope);
    const rights = buildFikriHaklarView(ctx.db, scope);
    const duties = buildYukumlulukView(ctx.db, scope);
    // Each row brings its income, decision, exemption and reasons. The right is added because its
    // title and its company are needed in the tables, and the row alone doesn't offer them there.
    const incomes = rights.assets.flatMap(({ asset, incomes }) => incomes.map((row) => ({ asset, ...row })));
    // A task is a plain record without a result beside it, so it is put under a key of its own
    // instead of being spread.
    const tasks = rights.assets.flatMap(({ asset, tasks }) => tasks.map((task) => ({ asset, task })));
    // Keeps the verdict of the view beside each investment; the table shows its reason, so one
    // that wasn't counted is listed together with why.
    const investments = duties.rows.flatMap(({ obligation, investments }) =>
      investments.map((row) => ({ obligation, ...row })),
    );
    const { ownerOf } = scope;
    // Puts the owner before the label where the report covers several companies, as in "owner:
    // label". With one company ownerOf gives null, the filter drops it and the label stands alone.
    // Needed for the steps, whose table has no company column.
    const named = (record: { companyId: string }, label: string) =>
      [ownerOf(record), label].filter(Boolean).join(': ');
    // Each view gets its path and the names of its records, by which sentences are linked to the
    // record they speak of. Badges and shares stand on the same path as deals, so they also need
    // the name of their tab; a deal goes without one.
    const views = [
      {
        ...startups,
        path: GIRIS_PATHS.girisimler,
        records: [
          ...startups.deals.map(({ deal }) => ({ id: deal.id, name: deal.label })),
          ...startups.badges.map(({ badge }) => ({ id: badge.id, name: badge.name, sekme: 'rozet' })),
          ...startups.shares.map(({ share }) => ({ id: share.id, name: share.personRef, sekme: 'pay' })),
        ],
      },
      {
        ...rights,
        path: GIRIS_PATHS.fikriHaklar,
        records: rights.assets.map(({ asset }) => ({ id: asset.id, name: asset.title })),
      },
      {
        ...duties,
        path: GIRIS_PATHS.yukumluluk,
        records: duties.rows.map(({ obligation }) => ({ id: obligation.id, name: obligation.label })),
      },
    ];
    // The order of the tables here is their order in the report, and one without rows drops out by
    // itself. Stored amounts go in as they are, while computed figures pass through cellOf, which
    // also turns a missing one into an empty cell: a deal without a deduction keeps its row. In
    // the steps at the end, the reasons of an income's decision take the place of steps, and
    // several incomes of one right appear under the same title.
    return tellViews(views, { ...scope, code: GIRIS_REPORT_CODE, title: TITLE }, [
      ...recordTable('Finansman ve yatırımcı', startups.deals, ({ deal }) => ownerOf(deal), [
        ['Kayıt', ({ deal }) => deal.label],
        ['Tür', ({ deal }) => GIRIS_DEAL_KIND_LABELS[deal.dealKind]],
        ['Aşama', ({ deal }) => GIRIS_DEAL_PHASE_LABELS[deal.phase]],
        ['Taahhüt', ({ deal }) => deal.committedMinor, 'para'],
        ['Ödenen', ({ deal }) => deal.paidMinor, 'para'],
        ['Sağlanan sermaye', ({ deal }) => deal.capitalPaidMinor, 'para'],
        ['İndirim', ({ deduction }) => cellOf(deduction?.deduction), 'para'],
        ['Vergi etkisi', ({ deduction }) => cellOf(deduction?.taxEffect), 'para'],
      ]),
      ...recordTable('Teknogirişim rozeti', startups.badges, ({ badge }) => ownerOf(badge), [
        ['Girişim', ({ badge }) => badge.name],
        ['Belge no', ({ badge }) => badge.badgeRef],
        ['Durum', ({ state }) => GIRIS_BADGE_STATE_LABELS[state]],
        ['Geçerlilik sonu', ({ validityEnd }) => validityEnd, 'tarih'],
        ['Yenileme', ({ badge }) => badge.renewalDueOn, 'tarih'],
        ['Bildirim son günü', ({ changeDueOn }) => changeDueOn, 'tarih'],
      ]),
      ...recordTable('Çalışana pay senedi', startups.shares, ({ share }) => ownerOf(share), [
        ['Personel kodu', ({ share }) => share.personRef],
        ['Aşama', ({ share }) => GIRIS_SHARE_PHASE_LABELS[share.phase]],
        ['İktisap', ({ share }) => share.acquiredOn, 'tarih'],
        ['Değer', ({ share }) => share.acquisitionValueMinor, 'para'],
        ['İstisna', ({ exempt }) => cellOf(exempt), 'para'],
        ['Vergilenecek', ({ taxable }) => cellOf(taxable), 'para'],
        ['Geri alınacak vergi', ({ repaidTax }) => cellOf(repaidTax), 'para'],
      ]),
      ...recordTable('Fikrî haklar', rights.assets, ({ asset }) => ownerOf(asset), [
        ['Hak', ({ asset }) => asset.title],
        ['Tür', ({ asset }) => GIRIS_IP_TYPE_LABELS[asset.ipType]],
        ['Aşama', ({ asset }) => GIRIS_IP_STAGE_LABELS[asset.stage]],
        ['Tescil', ({ asset }) => asset.registeredOn, 'tarih'],
        ['Koruma sonu', ({ asset }) => asset.protectionEndsOn, 'tarih'],
      ]),
      ...recordTable('Fikrî hak gelirleri', incomes, ({ asset }) => ownerOf(asset), [
        ['Hak', ({ asset }) => asset.title],
        ['Tarih', ({ income }) => income.incomeOn, 'tarih'],
        ['Tür', ({ income }) => GIRIS_IP_INCOME_KIND_LABELS[income.kind]],
        ['Gelir', ({ income }) => income.amountMinor, 'para'],
        ['Atfedilen kazanç', ({ income }) => income.attributedMinor, 'para'],
        ['Karar', ({ decision }) => GIRIS_IP_DECISION_LABELS[decision]],
        ['İstisna', ({ exemption }) => cellOf(exemption), 'para'],
      ]),
      ...recordTable('Fikrî hak görevleri', tasks, ({ asset }) => ownerOf(asset), [
        ['Hak', ({ asset }) => asset.title],
        ['Görev', ({ task }) => task.title],
        ['Son tarih', ({ task }) => task.dueOn, 'tarih'],
        ['Tamamlandı', ({ task }) => task.doneOn, 'tarih'],
        ['Ücret', ({ task }) => task.feeMinor, 'para'],
      ]),
      ...recordTable('Girişim sermayesi yükümlülüğü', duties.rows, ({ obligation }) => ownerOf(obligation), [
        ['Kayıt', ({ obligation }) => obligation.label],
        ['Durum', ({ statusLabel }) => statusLabel],
        ['Son tarih', ({ deadline }) => deadline, 'tarih'],
        ['Yükümlülük', ({ required }) => cellOf(required), 'para'],
        ['Sayılan yatırım', ({ counted }) => cellOf(counted), 'para'],
        ['Eksik', ({ shortfall }) => cellOf(shortfall), 'para'],
        ['Düzeltme matrahı', ({ correctionBase }) => cellOf(correctionBase), 'para'],
      ]),
      ...recordTable(
        'Yükümlülük için yapılan yatırımlar',
        investments,
        ({ obligation }) => ownerOf(obligation),
        [
          ['Yükümlülük', ({ obligation }) => obligation.label],
          ['Yatırım', ({ investment }) => investment.label],
          ['Ödeme', ({ investment }) => investment.paidOn, 'tarih'],
          ['Ödenen', ({ investment }) => investment.paidMinor, 'para'],
          ['Taahhüt', ({ investment }) => investment.commitmentMinor, 'para'],
          ['Sonuç', ({ reason }) => reason],
        ],
      ),
      ...stepsTable([
        ...startups.deals.map(({ deal, deduction }) => ({
          name: named(deal, deal.label),
          steps: deduction?.steps ?? [],
        })),
        ...startups.shares.map(({ share, steps }) => ({ name: named(share, share.personRef), steps })),
        ...incomes.map(({ asset, reasons }) => ({ name: named(asset, asset.title), steps: reasons })),
        ...duties.rows.map(({ obligation, steps }) => ({ name: named(obligation, obligation.label), steps })),
      ]),
    ]);
  },
};

/**
 * Both registrations use the same report code, which ties the summary to the report. Has to be
 * called once at start for the report to be offered.
 */
export function registerGirisReport(): void {
  offerReports(girisReport);
  registerBelgeOzeti({
    kod: GIRIS_REPORT_CODE,
    konu: TITLE,
    rota: GIRIS_PATHS.girisimler,
    dayanak: ['Girişim, fikrî hak ve yükümlülük kayıtları', 'Parametreler defterindeki yasal değerler'],
    // Unlike the fixed rota above, this path is worked out from the finished document, so it can
    // differ from one report to the next.
    yol: ({ document }) => sonrakiAdimYolu(document, GIRIS_PATHS.girisimler),
  });
}
