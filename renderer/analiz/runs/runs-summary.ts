import type { EskiOzet } from '#kit/ozet/eski-ozet.ts';

interface ListedRun {
  periodLabel: string;
  /** A later trial balance of the period waits for its analysis. */
  yeniMizanVar: boolean;
}

/** What the runs screen says first. */
export function calistirmalarOzeti(
  company: string,
  runs: readonly ListedRun[],
): EskiOzet & { headline: string } {
  if (!runs.length)
    return {
      headline: `${company} için henüz çalıştırma yok.`,
      attention: [],
      next: [
        'Önce Belge yükle ile mizan yükleyin ya da Kaynaklar’dan aktarın; analiz mizandan sonra başlatılır.',
      ],
    };
  const labelsOf = (some: readonly ListedRun[]) => [...new Set(some.map(({ periodLabel }) => periodLabel))];
  const headline = `${company} için ${labelsOf(runs).length} dönemde ${runs.length} çalıştırma var.`;
  const old = runs.filter(({ yeniMizanVar }) => yeniMizanVar);
  if (!old.length)
    return {
      headline,
      attention: [],
      next: [
        'Şu an bekleyen bir iş yok; iki çalıştırmayı Karşılaştırma için seçerek farkları görebilirsiniz.',
      ],
    };
  return {
    headline,
    attention: [
      `${old.length} çalıştırma eski mizana göre yapılmış (${labelsOf(old).join(', ')}); daha yeni bir taslak mizan var.`,
    ],
    next: ['Satırın menüsünden Yeniden analiz et ile güncel mizana göre yeni bir çalıştırma üretin.'],
  };
}
