/*
 * Builds the opening text of the runs screen: a headline, what needs attention, and what to do
 * next. Outdated runs and periods without an analysis each add one pair of problem and advice, and
 * the pairs are split into two lists at the end. When nothing waits, one general hint takes the
 * place of the advice.
 */
import type { EskiOzet } from '#kit/ozet/eski-ozet.ts';

interface ListedRun {
  periodLabel: string;
  /** A later trial balance of the period waits for its analysis. */
  yeniMizanVar: boolean;
}

/** What the runs screen says first. `unanalysed` are the periods that have a trial balance and no analysis. */
export function calistirmalarOzeti(
  company: string,
  runs: readonly ListedRun[],
  unanalysed: readonly string[],
): EskiOzet & { headline: string } {
  // The set drops repeated periods and keeps the order of first appearance, so three runs over two
  // periods give two labels.
  const labelsOf = (some: readonly ListedRun[]) => [...new Set(some.map(({ periodLabel }) => periodLabel))];
  const old = runs.filter(({ yeniMizanVar }) => yeniMizanVar);
  // Each problem is kept together with its advice until the end, so both lists have the same order
  // and length.
  const waiting: { attention: string; next: string }[] = [];
  if (old.length)
    waiting.push({
      attention: `${old.length} çalıştırma eski mizana göre yapılmış (${labelsOf(old).join(', ')}); daha yeni bir taslak mizan var.`,
      next: 'Satırın menüsünden Yeniden analiz et ile güncel mizana göre yeni bir çalıştırma üretin.',
    });
  if (unanalysed.length)
    waiting.push({
      attention: `Mizanı yüklü, analizi yapılmamış dönem: ${unanalysed.join(', ')}.`,
      next: 'Bekleyen mizanın yanındaki Analiz et ile analizi başlatın ya da taslağı reddedin.',
    });
  // Used only when nothing is waiting. Its text depends on whether there are any runs to compare
  // yet.
  const idle = runs.length
    ? 'Şu an bekleyen bir iş yok; iki çalıştırmayı Karşılaştırma için seçerek farkları görebilirsiniz.'
    : 'Önce Belge yükle ile mizan yükleyin ya da Kaynaklar’dan aktarın; analiz mizandan sonra başlatılır.';
  return {
    headline: runs.length
      ? `${company} için ${labelsOf(runs).length} dönemde ${runs.length} çalıştırma var.`
      : `${company} için henüz çalıştırma yok.`,
    attention: waiting.map(({ attention }) => attention),
    next: waiting.length ? waiting.map(({ next }) => next) : [idle],
  };
}
