// The frame of a calculator: its form at the left, its first figures beside it.

import { Calculator, Eraser, Lightbulb } from 'lucide-react';
import type { ReactNode } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { CardSection } from '../form/fields.tsx';
import { StaleNotice } from './sonuc/result-view.tsx';

interface Props {
  fields: ReactNode;
  /** None before the first calculation. */
  figures: ReactNode;
  emptyText: string;
  stale: boolean;
  pending: boolean;
  disabledReason?: string | null;
  onCalculate(): void;
  onClear(): void;
  onExample?(): void;
}

export function Workbench({
  fields,
  figures,
  emptyText,
  stale,
  pending,
  disabledReason,
  onCalculate,
  onClear,
  onExample,
}: Props) {
  const actions = (
    <>
      {onExample && (
        <Button type="button" size="sm" variant="ghost" onClick={onExample}>
          <Lightbulb /> Örnek
        </Button>
      )}
      <Button type="button" size="sm" variant="ghost" onClick={onClear}>
        <Eraser /> Temizle
      </Button>
      <ActionButton type="submit" size="sm" disabled={pending} disabledReason={disabledReason}>
        <Calculator /> Hesapla
      </ActionButton>
    </>
  );
  return (
    <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
      <form
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          onCalculate();
        }}
      >
        <CardSection title="Girdiler" actions={actions} className="grid-cols-1">
          {fields}
        </CardSection>
      </form>
      <section aria-label="Sonuç" aria-busy={pending} className="grid grid-cols-1 gap-3">
        {stale && <StaleNotice />}
        {figures || (
          <EmptyState compact icon={Calculator} title="Henüz hesap yapılmadı" description={emptyText} />
        )}
      </section>
    </div>
  );
}
