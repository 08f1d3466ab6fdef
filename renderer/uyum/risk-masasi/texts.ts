/*
 * Turns the finding counts into the Turkish texts of the risk desk: its summary strip and the
 * message of an empty list. The summary is first built in the older headline, attention and next
 * form, converted, and then given the gravest findings at the head of its attention lines. Both
 * texts tell "no analysis yet" apart from "analysed, nothing found", and both give a separate
 * reason for books other than `bilanco`.
 */
import { type EskiOzet, eskiOzettenGirdi } from '#kit/ozet/eski-ozet.ts';
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import { tekTarafliDefterNedeni } from '#shared/analiz/no-run-reason.ts';
import type { Bulgu, BulguOzeti } from '#shared/contracts/denetim/bulgu.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { formatInteger } from '#shared/text/display.ts';

/**
 * Counts findings in every state: 3 open, 1 accepted and 2 resolved make 6. Zero therefore means
 * that none was ever found here, not merely that none is open.
 */
const totalOf = ({ acik, kabul, cozuldu }: BulguOzeti) => acik.toplam + kabul + cozuldu;

/** The gravest findings keep their own importance in the strip. */
export function riskMasasiOzeti(
  counts: BulguOzeti,
  enKritik: readonly Bulgu[],
  tumSirketler: boolean,
  bookType: BookType | null = null,
): OzetGirdisi {
  const { dikkat = [], ...girdi } = eskiOzettenGirdi(
    countsSummary(counts, bookType),
    'risk-masasi',
    'risk-masasi',
  );
  const gravest = enKritik.map((finding) => {
    const { severity, title, companyName, periodLabel } = finding;
    // Two findings with the same title and company would read alike, so each then gets its period.
    // For one company, "X" in 2024 and 2025 becomes "X (2024)" and "X (2025)"; with all companies
    // shown, the company name comes first in the brackets.
    const isRepeated = enKritik.some(
      (other) => other !== finding && other.title === title && other.companyName === companyName,
    );
    const of = [tumSirketler && companyName, isRepeated && periodLabel].filter(Boolean).join(', ');
    return { onem: severity, metin: of ? `${title} (${of})` : title };
  });
  return { ...girdi, dikkat: [...gravest, ...dikkat] };
}

function countsSummary(counts: BulguOzeti, bookType: BookType | null): EskiOzet {
  const { acik, analizSayisi, bekleyenKontroller, buHaftaKapanan, donemsizAcik, eskiyenDenetimler } = counts;
  // Has to come before the general "not analysed" case, which would advise uploading a trial
  // balance. An unknown book type (null) falls through to that advice.
  if (!totalOf(counts) && !analizSayisi && bookType && bookType !== 'bilanco')
    return { headline: tekTarafliDefterNedeni(bookType), attention: [], next: [] };
  if (!totalOf(counts) && !analizSayisi)
    return {
      headline: 'Bu bağlam için henüz analiz yapılmadı; bu yüzden bulgu da yok.',
      attention: ['Analiz yapılmadan Risk Masası boş görünür; bu "risk yok" demek değildir.'],
      next: [
        'Veri > Belge yükle ile bir mizan yükleyin ya da Veri > Kaynaklar ile programdan aktarın; analiz kendiliğinden başlar.',
      ],
    };
  const open = acik.toplam
    ? `${formatInteger(acik.toplam)} açık bulgu var: ${formatInteger(acik.kritik)} kritik, ${formatInteger(acik.yuksek)} yüksek, ${formatInteger(acik.orta)} orta, ${formatInteger(acik.dusuk)} düşük, ${formatInteger(acik.bilgi)} bilgi.`
    : 'Açık bulgu yok.';
  // The `flatMap` calls at the end of both lists drop the false, zero and empty entries that unmet
  // `&&` conditions leave behind.
  return {
    headline: `${open} ${buHaftaKapanan ? `Son 7 günde ${formatInteger(buHaftaKapanan)} bulgu kapandı.` : 'Son 7 günde kapanan bulgu yok.'}`,
    attention: [
      bekleyenKontroller &&
        `Bu kontroller henüz bitmedi: ${bekleyenKontroller.join(', ')}. Bulguları bitince kendiliğinden eklenir.`,
      ...eskiyenDenetimler,
      donemsizAcik &&
        `${formatInteger(donemsizAcik)} dönemsiz açık bulgu var; dönemi olmadığı için dönem seçiliyken bu listede ve sayılarda görünmez.`,
    ].flatMap((line) => line || []),
    next: [
      counts.bugunDikkat &&
        'Kritik ve yüksek bulguların "Ne yapmalı" adımını göreve dönüştürüp sorumlu ve vade belirleyin.',
      acik.toplam &&
        'Bilinçle kabul ettiğiniz bulguyu gerekçesini yazarak kabul edin (ertele); çözülenleri kapatın.',
      !analizSayisi &&
        'Analiz yapılmadığı için bulgular eksik olabilir; Veri > Çalıştırmalar ekranından durumu kontrol edin.',
    ].flatMap((step) => step || []),
  };
}

/**
 * The order of the cases decides the message. The filter is blamed only if findings exist that it
 * could hide; with a total of 0, clearing it would not help, so a later case answers.
 */
export function bosDurum(counts: BulguOzeti, suzgecVar: boolean, bookType: BookType | null = null) {
  const { cozuldu, kabul, analizSayisi } = counts;
  if (suzgecVar && totalOf(counts))
    return {
      tur: 'suzgec-bos',
      baslik: 'Bu süzgece uyan bulgu yok',
      aciklama: 'Başka bir tür, önem ya da durum seçin veya süzgeci temizleyin.',
    };
  if (cozuldu + kabul)
    return {
      tur: 'hepsi-kapandi',
      baslik: `Açık bulgu kalmadı: ${cozuldu} kapandı, ${kabul} ertelendi (kabul edildi)`,
      aciklama:
        'Kapanan ve ertelenen bulgular silinmez; Durum süzgecinden görülür ve gerekirse yeniden açılır. Yeni analizde aynı bulgu tekrar çıkarsa yeniden açılır.',
    };
  if (!analizSayisi && !totalOf(counts) && bookType && bookType !== 'bilanco')
    return {
      tur: 'tek-tarafli',
      baslik: 'Bu defterde mizana dayanan bulgu olmaz',
      aciklama: tekTarafliDefterNedeni(bookType),
    };
  // Reached with nothing accepted or resolved. One finished analysis is enough for "no findings";
  // without any, the text asks for a source.
  return analizSayisi || totalOf(counts)
    ? { tur: 'bulgu-yok', baslik: 'Bulgu yok', aciklama: 'Yapılan analizde bu bağlam için bulgu çıkmadı.' }
    : {
        tur: 'analiz-yok',
        baslik: 'Analiz yapılmadı: kaynak gerekir',
        aciklama:
          'Bu şirket ve dönem için analiz çalıştırması yok; bulgular analizden üretilir. Mizan yükleyin ya da programdan aktarın.',
      };
}
