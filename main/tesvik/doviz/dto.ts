// Rows and results in the form in which the screen and the report read them.

import type {
  DdBelge,
  DdDestek,
  DdDosya,
  DdKalem,
  DdLimit,
  DdLimitKaydi,
  DdOdeme,
  DdParametreDurumu,
  DdParametreSatiri,
} from '#shared/contracts/tesvik/doviz/file-state.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { toMinor } from '#shared/money/minor.ts';
import type { DdIslemTuru } from '#shared/parametre/doviz/islem-turleri.ts';
import {
  DD_PARAMETRELER,
  gerekliParametre,
  okuParametre,
  type ParametreKullanimi,
} from '#shared/parametre/doviz/parametreler.ts';
import { askedOf } from '#shared/parametre/uses.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import type { BelgeSatiri } from '#shared/tesvik/doviz/belgeler.ts';
import type { DestekKalemleri, DestekSonucu } from '#shared/tesvik/doviz/destek.ts';
import { kalemTuru } from '#shared/tesvik/doviz/kalemler.ts';
import type { LimitDurumu } from '#shared/tesvik/doviz/limit.ts';
import { toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { ListedDdDocument } from '../../db/stores/tesvik/doviz/documents.ts';
import type { DdFileRow } from '../../db/stores/tesvik/doviz/files.ts';
import type { DdLimitEntryRow } from '../../db/stores/tesvik/doviz/limit-entries.ts';
import type { DdPaymentRow } from '../../db/stores/tesvik/doviz/payments.ts';
import type { DdPositionItemRow } from '../../db/stores/tesvik/doviz/position-items.ts';
import { limitEntryValues, paymentKindOf, statusOf, toSource } from './values.ts';

/** Whole kuruş; none for an amount that no column would hold. */
export function minorOf(value: Decimal | null): number | null {
  // A null amount passes through as null. 12.34 becomes 1234.
  const minor = value && Number(toMinor(value));
  // Null is no safe integer either, so both a missing amount and one beyond 9,007,199,254,740,991
  // end as null. Without this test a huge amount would go out silently rounded.
  return Number.isSafeInteger(minor) ? minor : null;
}

/**
 * The spread passes on every column of the row, so a column added to the table travels along
 * without a change here. The fields named after it must stay after it, or the raw column values
 * would win over the converted ones.
 */
export const toDosyaDto = (row: DdFileRow): DdDosya => ({
  ...row,
  status: statusOf(row.status),
  denominatorSource: toSource(row.denominatorSource),
  netSalesSource: toSource(row.netSalesSource),
  operatingProfitSource: toSource(row.operatingProfitSource),
  laborCostSource: toSource(row.laborCostSource),
});

/**
 * A kind that kalemTuru doesn't know is shown by its stored code, so an old row still has a label.
 * The value is null for an item that took no part in the calculation, as buildPosition passes it
 * for archived ones.
 */
export const toKalemDto = (row: DdPositionItemRow, value: Figure | null): DdKalem => ({
  ...row,
  status: statusOf(row.status),
  source: toSource(row.source),
  kindLabel: kalemTuru(row.kind)?.ad ?? row.kind,
  tlEquivalent: value && toFigureDto(value),
});

/**
 * The copy is also where the compiler checks that the calculator's type still fits the one in the
 * contract.
 */
export const paramDto = (row: ParametreKullanimi): DdParametreSatiri => ({ ...row });

/**
 * The request and the theoretical result have these five figures in common. Keeping them in one
 * place means that both reach the screen under the same names.
 */
const requestDto = (request: DestekKalemleri) => ({
  saleTl: toFigureDto(request.satisTl),
  grossSupport: toFigureDto(request.brutDestek),
  commission: toFigureDto(request.komisyon),
  verifiedDeductions: toFigureDto(request.dogrulanmisKesinti),
  netSupport: toFigureDto(request.netDestek),
});

/**
 * Translates the calculator's names into those of the contract and calculates nothing. Figures go
 * through toFigureDto, while states, violations and warnings pass unchanged.
 */
export function destekDto(result: DestekSonucu, kind: DdIslemTuru): DdDestek {
  const { teorik, tahsilat } = result;
  // The theoretical part and the collection total stay null when the calculator gave none, so a
  // reader must test for that before using their figures. An unverified deduction has to carry a
  // number in the contract, so an amount for which minorOf gives null is listed as 0.
  return {
    kind,
    request: requestDto(result.talep),
    rate: toFigureDto(result.oran),
    commissionRate: toFigureDto(result.komisyonOrani),
    limitState: result.limitDurumu,
    bindingLimit: result.baglayiciLimit,
    theoretical: teorik && {
      ...requestDto(teorik),
      saleAmountInCurrency: toFigureDto(teorik.satisTutariParaBirimi),
    },
    requiredChange: result.gerekliDegisiklik,
    conditionViolations: result.kosulIhlalleri,
    unverifiedDeductions: result.dogrulanmamisKesintiler.map(({ ad, tutar }) => ({
      name: ad,
      amountMinor: minorOf(tutar) ?? 0,
    })),
    collection: {
      principal: toFigureDto(tahsilat.anapara),
      support: toFigureDto(tahsilat.destek),
      principalBeneficiary: tahsilat.anaparaLehtari,
      supportBeneficiary: tahsilat.destekLehtari,
      separateBeneficiaries: tahsilat.ayriLehtar,
      total: tahsilat.toplam && toFigureDto(tahsilat.toplam),
    },
    warnings: result.uyarilar,
    parameters: result.parametreler.map(paramDto),
    calculationVersion: result.hesapSurumu,
  };
}

/**
 * The two usages go through toCappedFigureDto and the other amounts through toFigureDto, so a
 * reader can't treat both forms alike. The statutory cap is null when the calculator names none.
 */
export const limitDto = (state: LimitDurumu): DdLimit => ({
  limitType: state.limitTuru,
  confirmedLimit: toFigureDto(state.teyitliLimit),
  confirmationDate: state.teyitTarihi,
  confirmationFreshness: state.teyitGuncel,
  limitBasis: state.limitKaynagi,
  period: { start: state.donem.baslangic, end: state.donem.bitis, prorated: state.donem.kist },
  statutoryCap: state.mevzuatTavani && toFigureDto(state.mevzuatTavani),
  localUsage: toCappedFigureDto(state.yerelKullanim),
  externalUsage: toCappedFigureDto(state.hariciKullanim),
  remaining: toFigureDto(state.kalan),
  notes: state.notlar,
  parameters: state.parametreler.map(paramDto),
});

/**
 * The line comes from the checklist and exists before anything is recorded. Without a stored
 * record the last four fields are null; a null recordId thus marks a paper whose next save is its
 * first. recordVersion is the value that a correction must send back, because recordDocument
 * refuses a change to an existing record without it.
 */
export const belgeDto = (row: BelgeSatiri, stored: ListedDdDocument | undefined): DdBelge => ({
  code: row.kod,
  name: row.ad,
  description: row.aciklama,
  state: row.durum,
  draftAllowed: row.taslakUretilir,
  dueDate: row.sonGun,
  dueNote: row.sonGunNotu,
  overdue: row.gecikti,
  daysLeft: row.kalanGun,
  recordId: stored?.document.id ?? null,
  recordVersion: stored?.document.version ?? null,
  reference: stored?.document.reference ?? null,
  uploadedFileName: stored?.fileName ?? null,
});

/**
 * Status and kind follow the spread so that their converted values replace the raw ones of the
 * row.
 */
export const toOdemeDto = (row: DdPaymentRow): DdOdeme => ({
  ...row,
  status: statusOf(row.status),
  kind: paymentKindOf(row.kind),
});

/**
 * limitEntryValues has to come after the row, because its converted fields replace columns of the
 * same name. The names arrive as a ready map, so a list of entries needs one reading of the banks
 * and not one for each entry. A bank that isn't in the map gives null.
 */
export const toLimitKaydiDto = (
  row: DdLimitEntryRow,
  bankNames: ReadonlyMap<string, string>,
): DdLimitKaydi => ({
  ...row,
  ...limitEntryValues(row),
  status: statusOf(row.status),
  bankName: bankNames.get(row.bankId ?? '') ?? null,
});

/** How the ledger stands for each of the support's parameters. */
export const parameterStatuses = (
  set: ParameterSet,
  asOf: string,
  kinds: ReadonlySet<DdIslemTuru>,
): DdParametreDurumu[] =>
  DD_PARAMETRELER.map(({ code, ad, nasilGirilir, birim }) => {
    // Takes the status out of the rest, so that it leaves only under the name durum and in the
    // wording chosen below.
    const { status, ...asked } = askedOf(code, okuParametre(set, code, asOf).param);
    // Only "onayli" is renamed, to "yururlukte"; "yok" and "dogrulanmali" stay as they are, and
    // durumSteps counts by these two words. Whether a parameter is needed depends on the kinds
    // passed in, so the same ledger can leave nothing missing for one file and something for
    // another.
    return {
      ...asked,
      ad,
      nasilGirilir,
      birim,
      durum: status === 'onayli' ? 'yururlukte' : status,
      needed: gerekliParametre(code, kinds),
    };
  });
