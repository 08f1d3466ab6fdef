/*
 * Registers the router handlers that show a fiscal period's comparisons, read one stored result,
 * recompute results and assign a ledger code to a bank account. Slow ledger reading runs first in
 * a prepare step, whose result reaches the handler as its third argument. Handlers check that the
 * period or account belongs to the given company before they use it. Cards are built from stored
 * rows, so a recomputation is shown by reading the database again after it.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type KarsilastirmaKarti,
  karsilastirmaBankaEsle,
  karsilastirmaCalistir,
  karsilastirmaListe,
  karsilastirmaSonuc,
  karsilastirmaSonucSchema,
} from '#shared/contracts/karsilastirma/karsilastirma.ts';
import { withPauses } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  KARSILASTIRMA_TUR_BILGISI,
  KARSILASTIRMA_TURLERI,
  type KarsilastirmaTuru,
} from '#shared/karsilastirma/kinds.ts';
import { formatInteger } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { periodInUse } from '../analiz/context/records.ts';
import { comparisons, karsilastirmaTetikleAralik } from '../belge/comparisons.ts';
import { findById, saveWithHistory } from '../db/history/save.ts';
import { bankAccounts } from '../db/schema/index.ts';
import { ledgerCodeOn, withCorrectedCode } from '../db/stores/banka/ledger-codes.ts';
import { guncelTlMuavin } from '../db/stores/belge/current-ledger.ts';
import { muavinHesapKodlariInSteps } from '../db/stores/belge/ledger-totals.ts';
import {
  type ComparisonResultRow,
  getComparisonResult,
} from '../db/stores/karsilastirma/comparison-results.ts';
import { getFiscalPeriod } from '../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../router/context.ts';
import { auditRecord, requireActiveCompany } from '../router/guards.ts';
import type { Router } from '../router/router.ts';
import { accountsToMap } from './ledger-books.ts';
import { type Computed, karsilastirmaYenile, oncedenHesapla, oncedenYaz } from './refresh.ts';

export function registerKarsilastirmaService(router: Router): void {
  comparisons.provide({ refresh: karsilastirmaYenile, computeAhead: oncedenHesapla, writeAhead: oncedenYaz });
  router.handle(karsilastirmaListe, overview, {
    // withPauses drives the generator and setImmediate lets the event loop serve other work
    // between its steps. The returned codes become overview's muavin102Kodlari.
    prepare: (input, ctx) => withPauses(bankCodesOfLedger(input, ctx), setImmediate),
  });
  router.handle(karsilastirmaSonuc, storedLines);
  router.handle(karsilastirmaCalistir, refresh, { prepare: compareAhead });
  router.handle(karsilastirmaBankaEsle, mapBankAccount);
}

type OfPeriod = InputOf<typeof karsilastirmaListe>;

/**
 * A period that doesn't exist gives undefined, which also differs from companyId, so an unknown
 * period and another company's period end in the same error.
 */
function requirePeriod({ db }: HandlerContext, { companyId, periodId }: OfPeriod) {
  const period = getFiscalPeriod(db, periodId);
  if (period?.companyId !== companyId)
    throw new ZvError(
      'BULUNAMADI',
      'Dönem bulunamadı ya da bu şirkete ait değil. Üst çubuktan dönemi yeniden seçin.',
    );
  return period;
}

/**
 * safeParse returns a failure instead of throwing, so stored JSON that doesn't fit the schema
 * yields null, and callers must handle null even when a row exists.
 */
const resultOf = (row: ComparisonResultRow | undefined) =>
  karsilastirmaSonucSchema.safeParse(parseJson(row?.resultJson ?? '')).data ?? null;

/**
 * Takes the place of the row's fields on a card when there is no row. The zeros don't mean "no
 * differences"; durum tells the two apart.
 */
const NEVER_COMPUTED = {
  durum: 'hesaplanmadi',
  neden: 'Bu karşılaştırma henüz hesaplanmadı. "Yeniden hesapla" düğmesiyle hesaplayabilirsiniz.',
  kaynakEtiketi: null,
  satirSayisi: 0,
  farkSayisi: 0,
  farkliGrupSayisi: 0,
  karsilastirilamayanSayisi: 0,
} as const;

/**
 * Later spreads win: the kind's fixed information comes first, then the stored row or its
 * substitute, and last the fields that are set explicitly.
 */
function kartOf(
  { db }: HandlerContext,
  { companyId, periodId }: OfPeriod,
  tur: KarsilastirmaTuru,
): KarsilastirmaKarti {
  const row = getComparisonResult(db, companyId, periodId, tur);
  // The summary is parsed only for a computed row. In any other state, or when the JSON doesn't
  // fit, both difference amounts become null, not zero.
  const ozet = row?.durum === 'hesaplandi' ? resultOf(row)?.ozet : undefined;
  return {
    ...KARSILASTIRMA_TUR_BILGISI[tur],
    ...(row ?? NEVER_COMPUTED),
    tur,
    enBuyukFark: ozet?.enBuyukFark ?? null,
    toplamFark: ozet?.toplamMutlakFark ?? null,
    sonHesaplama: row?.calculatedAt ?? null,
  };
}

/** The accounts to which a bank account can be assigned. */
function* bankCodesOfLedger({ companyId, periodId }: OfPeriod, { db }: HandlerContext) {
  // yield* hands the inner generator's pauses on to withPauses and then evaluates to its return
  // value. Without a ledger the list of codes is empty, and the overview still opens.
  const found = yield* guncelTlMuavin(db, companyId, periodId, ['102']);
  return found.durum === 'var' ? yield* muavinHesapKodlariInSteps(db, found.ledger, '102') : [];
}

/**
 * Gives a card for each kind in KARSILASTIRMA_TURLERI, in that order, including kinds that have no
 * stored row.
 */
function overview(
  input: OfPeriod,
  ctx: HandlerContext,
  muavin102Kodlari: ResultOf<typeof karsilastirmaListe>['muavin102Kodlari'],
) {
  const period = requirePeriod(ctx, input);
  return {
    donemEtiketi: period.label,
    kartlar: KARSILASTIRMA_TURLERI.map((tur) => kartOf(ctx, input, tur)),
    bankaHesaplari: accountsToMap(ctx.db, period),
    muavin102Kodlari,
  };
}

/**
 * Unlike kartOf, this doesn't look at durum: whatever JSON the row holds is returned if it fits
 * the schema.
 */
function storedLines(input: InputOf<typeof karsilastirmaSonuc>, ctx: HandlerContext) {
  requirePeriod(ctx, input);
  const row = getComparisonResult(ctx.db, input.companyId, input.periodId, input.tur);
  return { sonuc: resultOf(row), sonHesaplama: row?.calculatedAt ?? null };
}

function ozetMesaji(cards: readonly KarsilastirmaKarti[], errors: readonly string[]): string {
  // groupBy leaves out a state that no card has, hence the empty defaults. Cards in a third state,
  // such as "hesaplanmadi", are counted in neither sentence. Two computed cards with 3 and 4
  // differences and one "eksik" card give "2 karşılaştırma hesaplandı; toplam 7 kalemde fark var."
  // and then a sentence naming the third.
  const { hesaplandi = [], eksik = [] } = Object.groupBy(cards, ({ durum }) => durum);
  const differing = hesaplandi.reduce((sum, { farkSayisi }) => sum + farkSayisi, 0);
  return [
    hesaplandi.length
      ? `${hesaplandi.length} karşılaştırma hesaplandı; toplam ${formatInteger(differing)} kalemde fark var.`
      : 'Hiçbir karşılaştırma yapılamadı.',
    ...(eksik.length
      ? [
          `${eksik.length} karşılaştırma için veri eksik (${eksik.map(({ ad }) => ad).join(', ')}); nedenleri kartlarda yazıyor.`,
        ]
      : []),
    ...errors,
  ].join(' ');
}

/** Reading long books takes seconds, so it is done with pauses before the transaction. */
async function compareAhead(
  input: InputOf<typeof karsilastirmaCalistir>,
  ctx: HandlerContext,
): Promise<Computed[]> {
  // Both checks come before the long reading, so a wrong company or period fails at once.
  requireActiveCompany(ctx, input.companyId);
  const period = periodInUse(ctx.db, input.periodId, input.companyId);
  const written: Computed[] = [];
  // Kinds are handled one after another: the computed result of one is written ahead before the
  // next is read. What oncedenYaz returns is gathered for refresh.
  for (const tur of kindsOf(input))
    written.push(...(await oncedenYaz(ctx, period, await oncedenHesapla(ctx.handle, period, tur))));
  return written;
}

/**
 * Shared by compareAhead and refresh so that both work on the same kinds; without a tur that means
 * the whole list.
 */
const kindsOf = ({ tur }: InputOf<typeof karsilastirmaCalistir>): readonly KarsilastirmaTuru[] =>
  tur ? [tur] : KARSILASTIRMA_TURLERI;

/**
 * Repeats the company and period checks because compareAhead awaits, and things may have changed
 * in the meantime.
 */
function refresh(input: InputOf<typeof karsilastirmaCalistir>, ctx: HandlerContext, ready: Computed[]) {
  const { companyId, periodId } = input;
  const period = requirePeriod(ctx, input);
  requireActiveCompany(ctx, companyId);
  const kinds = kindsOf(input);
  const { turler, hatalar } = karsilastirmaYenile(ctx, { period, turler: kinds, ready });
  // The audit entry takes turler from what karsilastirmaYenile returns, while the cards below
  // cover the requested kinds.
  ctx.audit({ entityTable: 'comparison_results', companyId, after: { periodId, turler } });
  const kartlar = kinds.map((kind) => kartOf(ctx, input, kind));
  return { kartlar, mesaj: ozetMesaji(kartlar, hatalar) };
}

function mapBankAccount(
  { companyId, bankAccountId: id, version, periodId, ledgerKodu }: InputOf<typeof karsilastirmaBankaEsle>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, companyId);
  const account = findById(ctx, bankAccounts, id);
  if (account?.companyId !== companyId)
    throw new ZvError('BULUNAMADI', 'Banka hesabı bulunamadı. Listeyi yenileyip yeniden deneyin.');
  // Compares the version the user saw with the current one, so that an edit made in between isn't
  // silently overwritten. The same version goes on to saveWithHistory.
  if (account.version !== version)
    throw new ZvError(
      'SURUM_CAKISMASI',
      'Banka hesabı siz bakıyorken değişti. Listeyi yenileyip eşlemeyi yeniden yapın.',
    );
  // With a period, day is its first day, and the period must belong to the company. Without one,
  // day stays empty and the period check is skipped.
  const day = periodId && requirePeriod(ctx, { companyId, periodId }).startDate;
  const reason = ledgerKodu
    ? `Ekstre ↔ 102 karşılaştırması için 102 alt hesabı eşlendi: ${ledgerKodu}`
    : 'Ekstre ↔ 102 eşlemesi kaldırıldı';
  const codes = withCorrectedCode(account, ledgerKodu, day);
  const saved = saveWithHistory(bankAccounts, { id, version, ...codes }, ctx.repo, reason);
  // The old code is taken from the account as loaded before saving: the one valid on day if there
  // is a day, otherwise the account's own ledgerCode.
  auditRecord(ctx, {
    table: 'bank_accounts',
    id,
    companyId,
    before: { ledgerKodu: day ? ledgerCodeOn(account, day) : account.ledgerCode },
    after: { ledgerKodu },
  });
  // An account keeps its sub-account over the years.
  karsilastirmaTetikleAralik(ctx, companyId, null, null, ['ekstre_102']);
  // ledgerCode is set after the spread, so the caller gets the code just chosen, whatever the
  // saved record holds in that field.
  return { ...saved, ledgerCode: ledgerKodu };
}
