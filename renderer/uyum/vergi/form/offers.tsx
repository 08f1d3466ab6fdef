import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';
import { ArrowLink } from '../../../app/links/arrow-link.tsx';
import type { Values } from './fields.ts';
import type { Offer } from './tool-form.ts';

interface Props {
  oneriler: VergiOnerileri;
  offers: readonly Offer[];
  values: Values;
  onChange(values: Values): void;
}

/** What the program already knows; nothing enters the form until the user takes it. */
export function Offers({ oneriler: { run, reason, ozetEkrani }, offers, values, onChange }: Props) {
  const source =
    reason ?? (run && `${run.periodLabel} döneminin son analizinden ve programın kayıtlarından.`);
  const description = ozetEkrani ? (
    <>
      {source} <ArrowLink link={{ path: ozetEkrani.yol }}>{ozetEkrani.baslik}</ArrowLink>
    </>
  ) : (
    source
  );
  if (!offers.length) return reason ? <p className="text-muted text-sm">{description}</p> : null;
  return (
    <Card title="Programdaki veriden" description={description} className="gap-2">
      <ul className="grid max-h-64 auto-rows-max grid-cols-[repeat(auto-fill,minmax(22rem,1fr))] gap-x-8 overflow-y-auto text-sm">
        {offers.map(({ label, figure, detail, take }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two candidates may bear one name
          <li key={index} className="flex min-h-9 items-center gap-3 py-0.5">
            <span className="min-w-0 flex-1">
              {label}
              {figure?.status === 'kismi' && <span className="block text-muted text-xs">{figure.note}</span>}
            </span>
            {figure && <Figure value={figure} />}
            {detail && <span className="tabular-nums">{detail}</span>}
            {take && (
              <Button
                variant="outline"
                size="sm"
                aria-label={`Forma al: ${label}`}
                onClick={() => onChange({ ...values, ...take(values) })}
              >
                Forma al
              </Button>
            )}
          </li>
        ))}
      </ul>
    </Card>
  );
}
