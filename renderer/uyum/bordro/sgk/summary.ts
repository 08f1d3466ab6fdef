/*
 * Builds the summary for the top of the SGK screen: what is going on, what needs attention and
 * which steps are waiting. Without a workplace it returns early with a single step. Otherwise the
 * checks run one after another and append to two lists, so their order in the code is the order of
 * the lines returned. It works only on the facts passed in and fetches nothing.
 */
import type { OzetGirdisi, OzetMaddesi } from '#kit/ozet/ozet-girdisi.ts';
import { SGK_UYGUNLUK_PATH } from '#shared/bordro/kinds.ts';
import type { SgkUsageList } from '#shared/contracts/bordro/sgk-aylik.ts';
import type { SgkEmployee, SgkWorkplace } from '#shared/contracts/bordro/sgk-kayitlar.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatInteger, formatMoney } from '#shared/text/display.ts';

interface Facts {
  workplace: Pick<SgkWorkplace, 'name' | 'baselineSixMonthAvgX100' | 'baselinePriorYearAvgX100'> | undefined;
  employees: readonly Pick<SgkEmployee, 'hireDate'>[];
  usage: SgkUsageList | undefined;
  period: string;
  /** The screen's own, so that a link stays in its workplace and month. */
  search: Readonly<Record<string, string>>;
}

/**
 * Spread into both results, so the caveat is there with or without a workplace.
 */
const FRAME = {
  kapsam: ['Sonuçlar ön değerlendirmedir; yararlanma hakkını ve tutarı SGK sistemi belirler.'],
  veri: { 'data-sgk-genel': '' },
};

export function workbenchSummary({ workplace, employees, usage, period, search }: Facts): OzetGirdisi {
  if (!workplace)
    return {
      ...FRAME,
      neOluyor: ['Bu şirket için henüz SGK işyeri kaydı yok; teşvik değerlendirmesi yapılmadı.'],
      bekliyor: ['Önce işyeri kaydını ekleyin.'],
    };
  // Before usage has loaded, `total` is 0 and the rest undefined, and the text would claim that
  // nothing is saved; the screen therefore shows the summary only after loading.
  const { total = 0, criticalAlerts, differences, calculatedSupport, accruedSupport } = usage?.summary ?? {};
  const month = formatMonth(period);
  const attention: string[] = [];
  const bekliyor: OzetMaddesi[] = [];
  // `sekme` comes after the spread, so the target tab wins over one already in `search`.
  const wait = (metin: string, sekme: string) =>
    bekliyor.push({ metin, hedef: { rota: SGK_UYGUNLUK_PATH, arama: { ...search, sekme } } });

  if (criticalAlerts) {
    attention.push(`${criticalAlerts} kritik süre ya da hak kaybı uyarısı var.`);
    wait('Kritik uyarıları inceleyip göreve dönüştürün.', 'kullanim');
  }
  if (differences) {
    attention.push(`${differences} çalışanda SGK tahakkuku ya da kullanılan teşvik hesapla uyuşmuyor.`);
    wait('Mutabakat farklarını inceleyin.', 'kullanim');
  }
  // One who is eligible for nothing loses nothing by declaring nothing.
  const unused = usage?.items.filter(
    ({ reconcile, recommendedKey }) => reconcile.status === 'bildirilmedi' && recommendedKey,
  ).length;
  if (unused)
    attention.push(
      `${unused} çalışanda uygun bir teşvik var ancak bildirgede kullanılmamış; hak kaybı olabilir.`,
    );
  // Only null counts as missing; an average of 0 is an entered value. One missing average is
  // enough for the warning, and this step carries no link.
  if (workplace.baselineSixMonthAvgX100 === null || workplace.baselinePriorYearAvgX100 === null) {
    attention.push(
      'Ortalama sigortalı sayısı girilmediği için ilave istihdam şartlı teşvikler (genç/kadın, işsizlik ödeneği, sosyal yardım) "Bilgi eksik" kalır.',
    );
    bekliyor.push({ metin: 'İşyerinin ortalama sigortalı sayılarını girin.' });
  }
  const undated = employees.filter(({ hireDate }) => !hireDate).length;
  if (undated) {
    attention.push(
      `${undated} çalışanın işe giriş tarihi girilmemiş; işe giriş penceresi olan teşvikler değerlendirilemez.`,
    );
    wait('Eksik işe giriş tarihlerini tamamlayın.', 'calisanlar');
  }
  // Adds at most one step, the first still open: employees, then a saved evaluation, then the
  // accrued amount. An accrued total of 0 is an answer and asks for nothing.
  if (!employees.length) wait('Çalışanları ekleyin ya da dosyadan aktarın.', 'calisanlar');
  else if (!total) wait(`${month} dönemi için aylık değerlendirmeyi çalıştırıp kaydedin.`, 'aylik');
  else if (accruedSupport?.value === null)
    wait('Bildirgede kullandığınız teşviki ve SGK tahakkuk tutarını girin.', 'kullanim');

  // Without a calculated value the amount is dropped, so 5 saved evaluations read just "5
  // değerlendirme kaydedilmiş".
  const support = calculatedSupport?.value
    ? `; hesaplanan toplam destek ${formatMoney(calculatedSupport.value)}`
    : '';
  const saved = total ? `${total} değerlendirme kaydedilmiş${support}` : 'kaydedilmiş değerlendirme yok';
  return {
    ...FRAME,
    neOluyor: [
      `${workplace.name} işyerinde ${formatInteger(employees.length)} çalışan kayıtlı. ${month} dönemi için ${saved}.`,
    ],
    dikkat: attention.map((metin) => ({ metin, onem: 'orta' })),
    bekliyor,
  };
}
