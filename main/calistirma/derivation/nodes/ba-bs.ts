import { setImmediate } from 'node:timers/promises';
import { BABS_REMOVED_FROM_PERIOD } from '#shared/beyanname/babs.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import { BABS_KALDIRILDI, turetBaBs } from '#shared/beyanname/estimates/ba-bs.ts';
import { doesNotApply } from '#shared/beyanname/estimates/estimate.ts';
import { parameterTrace, TURET_PARAMETRE_KODLARI } from '#shared/beyanname/estimates/parameters.ts';
import { withPauses } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { readLedgerSlice } from '../../../beyanname/ledger-movements.ts';
import { guncelTlMuavin } from '../../../db/stores/belge/current-ledger.ts';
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
const LAST_DAY = addDays(`${BABS_REMOVED_FROM_PERIOD.value}-01`, -1);

/** One for each of the accounts, mostly the same. */
const currentLedgers = ({ db, company, period }: PeriodBooks) =>
  ACCOUNTS.flatMap((accountPrefix) => {
    const ledger = guncelTlMuavin(db, company.id, period.id, [accountPrefix]);
    return ledger.durum === 'var' ? { accountPrefix, batch: ledger.parti.batch } : [];
  });

async function deriveForms(ctx: DerivationContext): Promise<NodeOutput> {
  const { db, period } = ctx;
  const ledgers = currentLedgers(ctx);
  const [first] = ledgers;
  if (!first)
    return {
      durum: 'basarisiz',
      mesaj: 'Ba-Bs tahmini için muavin yok.',
      neden: 'muavin yok.',
      kalici: true,
    };
  if (!ledgers.some(({ batch, accountPrefix }) => hasLedgerEntries(db, batch.id, [accountPrefix]))) {
    withdrawEstimates(ctx, FORMS);
    const neden = 'muavinde 120 ve 320 hesaplarında hareket yok.';
    return { durum: 'basarisiz', mesaj: `Ba-Bs tahmini türetilemedi: ${neden}`, neden, kalici: true };
  }
  const outlastsForms = period.endDate > LAST_DAY;
  // A spreadsheet's ledger may reach beyond the period, and later months have no forms.
  const slice = {
    from: period.startDate,
    to: outlastsForms ? LAST_DAY : period.endDate,
  };
  const movements = await Promise.all(
    ledgers.map(({ accountPrefix, batch }) =>
      withPauses(readLedgerSlice(db, { ...slice, accountPrefix, batchId: batch.id }), setImmediate),
    ),
  );
  const forms = turetBaBs(movements.flat(), legalParameterSet(db).set).flatMap(({ ba, bs }) => [ba, bs]);
  const from = { ledgerBatchId: first.batch.id, version: first.batch.version };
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
  return noEstimateOutput(
    'Ba-Bs',
    reasons.find(({ durum }) => durum === 'eksik') ?? reasons.at(-1) ?? otherwise,
  );
}

export const baBsNode: DerivationNode = {
  modul: 'uyum',
  kaynak: 'dönemin yevmiyesini ya da muavinini yükleyin.',
  parmakIzi(books) {
    const traces = currentLedgers(books).map(({ batch }) => `${batch.id}|${batch.version}`);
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
