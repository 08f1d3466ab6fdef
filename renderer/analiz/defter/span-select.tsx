/*
 * Select for the span of the year that the summary covers. It shows view.span and not the last
 * click, so a new choice appears once the parent passes a view for it.
 */
import { useId } from 'react';
import { OptionSelect } from '#kit/form/option-select.tsx';
import type { BookView } from '#shared/contracts/analiz/defter.ts';

interface Props {
  view: BookView;
  onChange(span: string): void;
}

/** The part of the year that is summed up. */
export function SpanSelect({ view, onChange }: Props) {
  const id = useId();
  return (
    <div className="w-72">
      <OptionSelect
        id={id}
        label="Özet aralığı"
        size="sm"
        value={view.span}
        onChange={onChange}
        options={view.spans.map(({ code, label, note }) => ({ value: code, label: `${label} · ${note}` }))}
      />
    </div>
  );
}
