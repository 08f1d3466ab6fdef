/*
 * Estimates a period's Ba and Bs forms from its ledger and stores the finished ones in place of
 * earlier estimates. Movements are read for two account groups, up to the last day for which the
 * forms exist, and are then measured against the legal parameters. If no form comes out, the
 * output gives the most telling reason. The fingerprint covers the uploads, the period's dates and
 * the reporting limit, which together decide the result.
 */
import { setImmediate } from 'node:timers/promises';
import { BABS_REMOVED_FROM_PERIOD } from '#shared/beyanname/babs.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import { BABS_KALDIRILDI, turetBaBs } from '#shared/beyanname/estimates/ba-bs.ts';
import { doesNotApply } from '#shared/beyanname/estimates/estimate.ts';
import { parameterTrace, TURET_PARAMETRE_KODLARI } from '#shared/beyanname/estimates/parameters.ts';
import { withPauses } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { readLedgerSlice } from '../../../beyanname/ledger-movements.ts';
import { guncelTlMuavin, ledgersOf } from '../../../db/stores/belge/current-ledger.ts';
import { hasLedgerEntries } from '../../../db/stores/belge/ledger-entries.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import type { DerivationContext, DerivationNode, NodeOutput, PeriodBooks } from '../node.ts';
import {
  beyannameGuncelMi,
  noEstimateOutput,
  replaceEstimates,
  tahminGeriGelmeli,
  withdrawEstimates,
} from './write-estimate.ts';

const FORMS = ['ba', 'bs'] as const;
const ACCOUNTS = [TURET_HESAPLAR.value.alicilar, TURET_HESAPLAR.value.saticilar];
/**
 * The day before the removal month begins: a removal month of 2030-04 would give 2030-03-31.
 */
const LAST_DAY = addDays(`${BABS_REMOVED_FROM_PERIOD.value}-01`, -1);

/** What the forms are made of: in lira, as all declarations. */
const uploadsInUse = ({ db, company, period }: PeriodBooks) =>
  ledgersOf(db, {
    companyId: company.id,
    accounts: [],
    from: period.startDate,
    until: period.endDate,
    currency: 'TRY',
  }).map(({ batch }) => batch);

async function deriveForms(ctx: DerivationContext): Promise<NodeOutput> {
  const { db, period } = ctx;
  const found = await withPauses(guncelTlMuavin(db, ctx.company.id, period.id, ACCOUNTS), setImmediate);
  if (found.durum === 'eksik')
    return {
      durum: 'basarisiz',
      mesaj: 'Ba-Bs tahmini için muavin yok.',
      neden: 'muavin yok.',
      kalici: true,
    };
  const { ledger } = found;
  // A ledger can exist and still hold nothing under either account group. Earlier estimates then
  // have no basis left, so they are withdrawn before the failure is reported.
  if (!hasLedgerEntries(db, ledger, ACCOUNTS)) {
    withdrawEstimates(ctx, FORMS);
    const neden = 'muavinde 120 ve 320 hesaplarında hareket yok.';
    return { durum: 'basarisiz', mesaj: `Ba-Bs tahmini türetilemedi: ${neden}`, neden, kalici: true };
  }
  // ISO dates compare correctly as text. With a last day of 2030-03-31, a period from January to
  // June 2030 is read only to the end of March.
  const outlastsForms = period.endDate > LAST_DAY;
  // A spreadsheet's ledger may reach beyond the period, and later months have no forms.
  const slice = {
    from: period.startDate,
    to: outlastsForms ? LAST_DAY : period.endDate,
  };
  // Both reads advance in turns through their pauses, and the results keep the order of ACCOUNTS.
  const movements = await Promise.all(
    ACCOUNTS.map((accountPrefix) =>
      withPauses(readLedgerSlice(db, { ...slice, accountPrefix, ledger }), setImmediate),
    ),
  );
  const forms = turetBaBs(movements.flat(), legalParameterSet(db).set).flatMap(({ ba, bs }) => [ba, bs]);
  // The estimates are stored with the upload and version they were made from.
  const { id: ledgerBatchId, version } = found.parti.batch;
  const from = { ledgerBatchId, version };
  // This is called even when no form is finished, and success depends on what it returns, not on
  // the number of forms.
  const beyannameler = replaceEstimates(
    ctx,
    FORMS,
    from,
    forms.filter((form) => form.durum === 'tamam'),
  );
  if (beyannameler.length)
    return {
      durum: 'basarili',
      mesaj: `Ba-Bs tahmini muavinden hesaplandı (${beyannameler.length} kayıt, tahmini).`,
      detay: { beyannameler },
    };
  const reasons = forms.filter((form) => form.durum !== 'tamam');
  const otherwise = doesNotApply(outlastsForms ? BABS_KALDIRILDI : 'sınırı aşan bildirim yok.');
  // Missing input is named first, because the user can do something about it; then the last
  // unfinished form's reason. If no form gives one, the general reason is that the forms were
  // abolished, or that nothing exceeded the limit.
  return noEstimateOutput(
    'Ba-Bs',
    reasons.find(({ durum }) => durum === 'eksik') ?? reasons.at(-1) ?? otherwise,
  );
}

export const baBsNode: DerivationNode = {
  modul: 'uyum',
  kaynak: 'dönemin yevmiyesini ya da muavinini yükleyin.',
  // Only a period that starts after the last day needs no forms. One that merely ends later still
  // has months to report.
  gerekmez: ({ startDate }) => (startDate > LAST_DAY ? BABS_KALDIRILDI : null),
  // Repeated uploads count once: traces a|3, a|3 and b|1 give a|3|b|1, followed by the dates and
  // limits. Other legal parameters are left out, so that a change in them doesn't make the
  // estimate look old. Without uploads there is no input, hence null.
  parmakIzi(books) {
    const traces = uploadsInUse(books).map(({ id, version }) => `${id}|${version}`);
    if (!traces.length) return null;
    const limits = legalParameterSet(books.db).set.filter(
      ({ code }) => code === TURET_PARAMETRE_KODLARI.babsHaddi,
    );
    return [
      ...new Set(traces),
      books.period.startDate,
      books.period.endDate,
      ...limits.map(parameterTrace),
    ].join('|');
  },
  uret: deriveForms,
  guncelMi: beyannameGuncelMi,
  gittiMi: tahminGeriGelmeli,
  geriAl: (ctx) => withdrawEstimates(ctx, FORMS),
};
