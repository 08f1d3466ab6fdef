// A saved VAT or provisional tax calculation as a declaration.
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { dogrula } from '#shared/beyanname/records/totals.ts';
import {
  BEYANNAME_NOT_UZUNLUGU,
  type beyannameHesaptanTuret,
  type Declaration,
} from '#shared/contracts/beyanname/beyanname.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { bulunamadiIletisi, refusal, ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { readDecimal } from '#shared/text/display.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import { storedSonuc } from '#shared/vergi/hesap/transfer.ts';
import { KDV_ORAN_ADLARI, type KdvInput, kdvInputSchema } from '#shared/vergi/kdv/inputs.ts';
import { geciciVergiInputSchema } from '#shared/vergi/kurumlar/inputs.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { taxCalculations } from '../../db/schema/index.ts';
import { replaceDeclarationLines } from '../../db/stores/beyanname/declaration-lines.ts';
import { createDeclaration } from '../../db/stores/beyanname/filing.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { TaxCalculationRow } from '../../db/stores/vergi/tax-calculations.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { savedRefund } from '../../vergi/girdiler/saved.ts';
import { savedResult } from '../../vergi/hesap/settled.ts';
import { assertDeclaredOnce, assertMonthsOpen, assertNotFiledAhead, declarationWritten } from './save.ts';

type PeriodVatInput = Extract<KdvInput, { mod: 'donem' }>;
/** The kuruş of a result's item. */
type ItemOf = (key: string) => number | undefined;

/**
 * What a calculation yields before `dogrula` has gone over its label and totals.
 */
interface Declared {
  /** What the calculator said of its result: a rate or a relief that it doesn't know, for instance. */
  warnings: readonly string[];
  kind: DeclarationKind;
  label: string;
  /**
   * Undefined marks an item that the result lacks, which is not the same as zero.
   */
  totals: Record<string, number | undefined>;
  lines: Declaration['lines'];
}

type Return = Omit<Declared, 'warnings'>;

/** None of a calculation for one transaction, or of one that can't be read. */
export function periodVatInputOf({ inputJson }: TaxCalculationRow): PeriodVatInput | undefined {
  // Input that doesn't fit the schema gives no `data` instead of throwing, so it ends as undefined
  // just like another mode.
  const { data } = kdvInputSchema.safeParse(parseJson(inputJson));
  return data?.mod === 'donem' ? data : undefined;
}

/** A return shows exempt sales beside its base, not in it. */
export const salesBaseOf = ({ satislar }: PeriodVatInput): number =>
  satislar.reduce((sum, { matrahMinor, oranTuru }) => (oranTuru === 'istisna' ? sum : sum + matrahMinor), 0);

function vatReturn(calculation: TaxCalculationRow, item: ItemOf, db: Db): Return {
  const input = periodVatInputOf(calculation);
  if (!input)
    throw refusal(
      'Yalnız "dönem" modundaki KDV hesabı beyanname kaydına çevrilebilir; tek işlemlik KDV hesabı bir dönem beyanı değildir.',
    );
  // The return states its deductions with the carry-over included: 300.00 of its own and 200.00
  // carried in are stored as 50000 kuruş. `takenByCalculation` in carried-vat.ts adds the same two
  // items and compares the sum with the stored amount to see whether the figures were edited
  // since, so both places must change together.
  const deductible = item('indirilecekKdv');
  const excess = item('sonrakiDonemeDevreden');
  const { companyId } = calculation;
  const refund = companyId ? decimalToMinor(savedRefund(db, companyId, input.donem)) : 0;
  // A refund can't exceed what is left over. With an excess of 100000 kuruş and a saved refund of
  // 120000, 100000 is refunded and 0 carried on; with a refund of 30000, 70000 is carried on.
  // Without an excess nothing is refunded, and `iadeMinor` is left undefined rather than stored as
  // zero.
  const refunded = Math.min(refund, excess ?? 0);
  return {
    kind: 'kdv1',
    label: input.donem,
    totals: {
      matrahMinor: salesBaseOf(input),
      hesaplananMinor: item('beyanEdilenHesaplananKdv'),
      indirilecekMinor:
        deductible === undefined ? undefined : deductible + (item('oncekiDonemDevreden') ?? 0),
      odenecekMinor: item('odenecekKdv'),
      devredenMinor: excess && excess - refunded,
      iadeMinor: refunded || undefined,
    },
    lines: input.satislar.map(({ oranTuru, aciklama, matrahMinor }, index) => ({
      code: `satis-${index + 1}`,
      description: `Satış matrahı (${KDV_ORAN_ADLARI[oranTuru]})${aciklama ? ` — ${aciklama}` : ''}`,
      amountMinor: matrahMinor,
    })),
  };
}

function provisionalReturn({ inputJson, companyId, asOf }: TaxCalculationRow, item: ItemOf, db: Db): Return {
  const { data: input } = geciciVergiInputSchema.safeParse(parseJson(inputJson));
  if (!input) throw refusal('Geçici vergi hesabının girdisi okunamadı; hesabı yeniden kaydedin.');
  // The input may list several quarters; the return is that of the latest, so 1, 2 and 3 give the
  // third.
  const donem = Math.max(...input.donemler.map((one) => one.donem));
  // Two fiscal years may bear one name: the calculation's day tells which it was.
  const years = companyYears(db, companyId);
  // The label is taken from the company's own fiscal year, whose quarters need not be those of the
  // calendar, and not put together from `input.yil`.
  const quarter = years.taxQuartersOf(years.fiscalYearAt(asOf)).find(({ number }) => number === donem);
  if (!quarter) throw refusal(`Şirketin ${input.yil} hesap döneminde ${donem}. geçici vergi dönemi yok.`);
  return {
    kind: 'gecici',
    label: quarter.label,
    totals: {
      matrahMinor: item('matrah'),
      hesaplananMinor: item('hesaplanan'),
      indirilecekMinor: item('kesintiMahsubu'),
      odenecekMinor: item('odenecek'),
    },
    lines: [],
  };
}

/**
 * As a `Map`, this finds nothing for a kind that happens to be the name of an inherited object
 * property, which a plain object lookup would.
 */
const RETURNS_OF_CALCULATORS = new Map(Object.entries({ kdv: vatReturn, geciciVergi: provisionalReturn }));

/**
 * Finds the builder by the calculation's kind, then makes sure that the stored result can be read
 * and was completed before the builder sees it. The builders read amounts through `item` alone;
 * the warnings are added here, as they belong to the result and not to a kind of return.
 */
function hesaptanBeyan(db: Db, calculation: TaxCalculationRow): Declared {
  const returnOf = RETURNS_OF_CALCULATORS.get(calculation.kind);
  if (!returnOf)
    throw refusal(
      'Yalnız KDV ve geçici vergi hesapları beyanname kaydına çevrilebilir. Diğer hesaplar için Beyanname Analizi ekranından elle kayıt girin.',
    );
  const result = storedSonuc(calculation.resultJson);
  if (!result || !parseJson(calculation.inputJson))
    throw refusal('Kayıtlı hesabın içeriği okunamadı; hesabı yeniden yapıp kaydedin.');
  if (result.durum !== 'hesaplandi')
    throw refusal(
      'Bu hesap eksik parametre nedeniyle tamamlanamamış; beyanname kaydına çevrilemez. Parametreleri tamamlayıp hesabı yeniden kaydedin.',
    );
  // A zero amount is still a `Decimal` object and so comes through as 0; only a missing or
  // unreadable item becomes undefined.
  const item: ItemOf = (key) => {
    const amount = readDecimal(kalemOf(result, key)?.value);
    return amount ? decimalToMinor(amount) : undefined;
  };
  return { ...returnOf(calculation, item, db), warnings: result.uyarilar };
}

/**
 * Loads the calculation, checks the company, turns the result into label, totals and lines, runs
 * the filing checks and only then writes the record and its lines. The order matters: the company
 * is known only once the calculation is loaded, and the checks need the label and totals derived
 * from it.
 */
export function hesaptanTuret(
  input: InputOf<typeof beyannameHesaptanTuret>,
  ctx: HandlerContext,
): Declaration {
  const { taxCalculationId, status } = input;
  const calculation = findById(ctx, taxCalculations, taxCalculationId);
  if (!calculation) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kayıtlı vergi hesabı'));
  const { companyId, title: sourceLabel } = calculation;
  if (!companyId)
    throw refusal(
      'Bu hesap bir şirkete bağlı değil; beyanname kaydı şirkete aittir. Hesabı bir şirket seçerek yeniden kaydedin.',
    );
  ctx.assertCompanyAccess(companyId);
  requireActiveCompany(ctx, companyId);
  const { kind, lines, warnings, ...declared } = hesaptanBeyan(ctx.db, calculation);
  const { label: periodLabel, totals } = dogrula(kind, declared.label, declared.totals);
  // Without this a result that has none of the expected items would be stored as a return with no
  // amounts.
  if (!Object.keys(totals).length)
    throw refusal('Hesaptan beyanname alanı çıkarılamadı; beyannameyi elle girin.');
  // The derived values come after the spread so that they win over fields of the same name in the
  // input. The period is given by its label alone.
  const filed = { ...input, companyId, kind, periodLabel, periodId: null };
  assertNotFiledAhead(ctx, filed);
  assertDeclaredOnce(ctx, filed, totals);
  assertMonthsOpen(ctx, filed);
  // Shared by the new row and the change reported at the end, so the two can't differ. The stored
  // `taxCalculationId` is what later lets `takenByCalculation` find which carry-over the return
  // used.
  const head = { kind, periodLabel, source: 'hesaplayici', taxCalculationId, status } as const;
  // The filing day is kept only for a filed return, even if a draft's input has one. The note is
  // cut from its end at the length limit, so the fixed closing sentence is lost before the
  // outdated notice and the warnings that stand ahead of it.
  const { row } = createDeclaration(
    ctx.repo,
    {
      ...head,
      companyId,
      sourceLabel,
      filedAt: status === 'verildi' ? input.filedAt : null,
      totalsJson: canonicalJson(totals),
      // A draft says so for as long as it is true; what was filed keeps its amounts, and with them why they were doubtful.
      note: [
        status === 'verildi' ? savedResult(ctx, calculation)?.outdated : null,
        ...warnings,
        'Kayıtlı hesaplayıcıdan türetildi; hesap girdileri esastır, beyanname verildiyse tutarları beyanname ile karşılaştırın.',
      ]
        .filter(Boolean)
        .join(' ')
        .slice(0, BEYANNAME_NOT_UZUNLUGU),
    },
    'Kayıtlı hesaplayıcıdan beyanname kaydı türetildi',
  );
  // The lines need the new row's id, so they follow its creation. A provisional return passes an
  // empty list.
  replaceDeclarationLines(ctx.repo, row.id, lines, 'Hesap satırları aktarıldı');
  return declarationWritten(ctx, row, { after: head });
}
