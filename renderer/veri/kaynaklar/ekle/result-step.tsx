/*
 * Sums up what a flow has added, and below that offers the first trial balances if the sources
 * need them, or else says where to find the companies.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import type { useFirstReadings } from '../ilk-mizan/first-reading.ts';
import { TrialBalanceStep } from '../ilk-mizan/trial-balance-step.tsx';
import type { Added } from './flow.ts';

/**
 * The readings belong to the window and not to this step, so they survive going back a step.
 */
interface Props extends ReturnType<typeof useFirstReadings> {
  added: Added;
  needsTrialBalance: boolean;
}

/** What was added, and the first trial balances of sources that have none. */
export function ResultStep({ added, needsTrialBalance, readings, onReading }: Props) {
  // Zero and an empty list of names both turn into "Yok" below, hence the || there.
  const { sources, meta, createdCompanies, createdPeriods } = added;
  return (
    <>
      <FactList
        items={{
          'Veri kaynağı': sources.length || 'Yok',
          'Yeni şirket': createdCompanies.join(', ') || 'Yok',
          'Yeni dönem': createdPeriods || 'Yok',
        }}
      />
      {needsTrialBalance && sources.length > 0 ? (
        <Card title="İlk mizan" description="Şimdi ya da sonra Veri > Kaynaklar ekranından alabilirsiniz.">
          <TrialBalanceStep {...{ sources, meta, readings, onReading }} />
        </Card>
      ) : (
        <p className="text-muted">
          Şirketleri üst çubuktan seçebilir, kaynaklarını Veri &gt; Kaynaklar ekranında görebilirsiniz.
        </p>
      )}
    </>
  );
}
