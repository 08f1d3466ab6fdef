/*
 * Builds the summary of one fiscal year's income and expense book: yearly and monthly rows,
 * warnings, checks, and Turkish messages about the trial balance and the kind of books. The
 * readings are first cut down to the year by tablesOfYear, and the rows, checks, rates and codes
 * are then worked out from those tables. The evaluation comes last because it takes the rest of
 * the summary as its input. A stored summary can later get new texts on the kind of books through
 * defterTuruyle, without the tables being read again.
 */
import { monthOf } from '../../dates/months.ts';
import { BOOK_TYPE_LABELS, type BookType } from '../../sirket/companies/book-types.ts';
import type { Days } from '../../sirket/periods/fiscal-year.ts';
import { formatInteger } from '../../text/display.ts';
import { checksOf } from './checks.ts';
import { adviceFor, degerlendir } from './evaluation.ts';
import type { GelirGiderOkumasi } from './reading.ts';
import { codeRows, GELIR_GIDER_AY_ETIKETLERI, rateRows, satirOlustur, stopajOf } from './rows.ts';
import type { GelirGiderOzeti, GelirGiderOzetiDto } from './schema.ts';
import { bookYearOf, firstMonthOf, recordsOf, tablesOfYear } from './year.ts';

export const GELIR_GIDER_SINIRLAR: readonly string[] = [
  'Rakamlar defter kayıtlarının toplamıdır; stok, amortisman, kanunen kabul edilmeyen giderler ve yıl sonu düzeltmeleri dahil değildir.',
  'KDV farkı ödenecek KDV değildir; devreden KDV ve tevkifat hesaba katılmaz.',
  'Sütunlar adlarından tanınır; toplamları programın kendi defter dökümüyle karşılaştırarak doğrulayın.',
  'Satır, belge numarası ya da kimlik okunmaz; kopyadan yalnız toplamlar ve kayıt sayıları alınır.',
];

export interface SummaryInput extends Omit<GelirGiderOkumasi, 'sorguSayilari'> {
  yil: number;
  /** Those of its fiscal year. */
  days: Days;
  /** What the company card says. */
  kayitliDefter: BookType | null;
}

export function gelirGiderOzetiOlustur(input: SummaryInput): GelirGiderOzeti {
  const { yil, plan, gelir, gider, yevmiyeSatiri, kayitliDefter } = input;
  const year = bookYearOf(input.days);
  const tables = tablesOfYear(year, input);
  // With no table at all this is 0 records, so durum ends as 'eksik' even though oneTable is then
  // false and readState says 'hazir'.
  const hasRecords = recordsOf(tables.flatMap(({ groups }) => groups)) > 0;
  const oneTable = tables.length === 1;
  const kontroller = checksOf(tables);
  // A copy, so that the pushes below don't change the plan's own list.
  const uyarilar = [...plan.eksikler];
  if (oneTable)
    uyarilar.push(
      `${gelir ? 'Gider' : 'Gelir'} tablosu bu kaynakta bulunamadığı için net sonuç ve KDV farkı hesaplanamadı.`,
    );
  uyarilar.push(...kontroller.filter(({ durum }) => durum === 'uyari').map(({ mesaj }) => mesaj));
  const readState = oneTable ? 'kismi' : 'hazir';
  // Months run in fiscal order. For 2025-07-01 to 2026-06-30 firstMonth is 7: index 0 gives (6 +
  // 0) % 12 + 1 = 7, and index 6 gives 12 % 12 + 1 = 1. A year that lies within one calendar year
  // starts at month 1, even if its first day is later.
  const ozet: Omit<GelirGiderOzeti, 'degerlendirme'> = {
    yil,
    ilkAy: firstMonthOf(input.days),
    sonAy: monthOf(input.days.endDate),
    durum: hasRecords ? readState : 'eksik',
    yillik: satirOlustur(tables, yil, null),
    aylar: GELIR_GIDER_AY_ETIKETLERI.map((_, index, { length }) =>
      satirOlustur(tables, yil, ((year.firstMonth - 1 + index) % length) + 1),
    ),
    uyarilar,
    mizan: { var: Boolean(yevmiyeSatiri), mesaj: mizanMesaji(yevmiyeSatiri), yevmiyeSatiri },
    defter: defterOf(hasRecords, kayitliDefter, yevmiyeSatiri),
    gelirTablosuVar: gelir !== null,
    giderTablosuVar: gider !== null,
    stopaj: { gelir: stopajOf(tables, 'gelir'), gider: stopajOf(tables, 'gider') },
    oranlar: tables.flatMap(rateRows),
    kodlar: tables.flatMap(codeRows),
    kontroller,
    sinirlar: [...GELIR_GIDER_SINIRLAR],
  };
  return { ...ozet, degerlendirme: degerlendir(ozet, plan) };
}

/**
 * Null and 0 differ: null means that no journal table was found, 0 that the table has no lines for
 * this year. Both end in the same second sentence.
 */
function mizanMesaji(journalLines: number | null): string {
  if (journalLines)
    return `Yevmiye tablosunda ${formatInteger(journalLines)} satır var; mizan Kaynaklar ekranından ayrıca alınabilir.`;
  const reason =
    journalLines === null
      ? 'Bu kaynakta yevmiye (muhasebe fişi) tablosu bulunamadı'
      : 'Bu firma-yılda muhasebe fişi (yevmiye) yok';
  return `${reason}; mizan çıkarılamaz. Sahte mizan üretilmedi, mizan yerine gelir–gider özeti kullanılır.`;
}

const defterOf = (
  hasRecords: boolean,
  kayitli: BookType | null,
  journalLines: number | null,
): GelirGiderOzeti['defter'] => ({
  kayitli,
  mesaj: defterMesaji(hasRecords, kayitli, journalLines),
  dogrulama: 'dogrulanmali',
});

/** A stored summary with the kind of books that the company's card tells now: it may have been corrected since. */
export function defterTuruyle(ozet: GelirGiderOzetiDto, kayitli: BookType | null): GelirGiderOzetiDto {
  // The tables aren't stored, so whether there were records is told from durum, which is 'eksik'
  // exactly when there were none. In that case the stored evaluation stays as it is; otherwise
  // only its advice is replaced.
  const { durum, mizan, degerlendirme } = ozet;
  const hasRecords = durum !== 'eksik';
  return {
    ...ozet,
    defter: defterOf(hasRecords, kayitli, mizan.yevmiyeSatiri),
    degerlendirme: hasRecords ? { ...degerlendirme, yolGosterme: adviceFor(kayitli) } : degerlendirme,
  };
}

function defterMesaji(
  hasRecords: boolean,
  kayitliDefter: BookType | null,
  journalLines: number | null,
): string {
  if (!hasRecords)
    return 'Gelir ve gider kaydı bulunamadığı için defter türü verideki kayıtlardan anlaşılamadı.';
  const recorded = kayitliDefter ? `“${BOOK_TYPE_LABELS[kayitliDefter]}”` : 'kayıtlı değil';
  // A recorded type other than 'bilanco' agrees with the data. What remains below is 'bilanco' or
  // no recorded type, where the journal lines decide the message.
  if (kayitliDefter && kayitliDefter !== 'bilanco')
    return `Şirket kartında defter türü ${recorded} olarak kayıtlı; veri de gelir ve gider defteri biçiminde (muhasebe fişi yerine). Doğrulanmalı.`;
  return journalLines
    ? 'Bu firma-yılda hem muhasebe fişi hem gelir–gider defteri kaydı var; mizan ayrıca alınabilir, defter türünü doğrulayın.'
    : `Şirket kartında defter türü ${recorded}, ama bu firma-yılda muhasebe fişi yok ve gelir–gider defteri kayıtları var: işletme hesabı esası ya da serbest meslek kazanç defteri olabilir. Şirketler ekranından defter türünü doğrulayın.`;
}
