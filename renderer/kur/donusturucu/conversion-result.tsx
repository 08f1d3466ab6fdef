/*
 * Shows the outcome of a conversion, or why there is none, and copies it as text. The states are
 * settled in order: an amount that can't be read, a result that isn't ok, and last the answer with
 * its legs. The copied text is put together from the same strings as the display, so the two
 * agree.
 */
import { CopyIcon } from 'lucide-react';
import type { ReactNode, RefObject } from 'react';
import { MissingChip } from '#kit/figures/missing-chip.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { copyWithTextarea } from '#kit/window/copy-with-textarea.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ConverterResult } from '#shared/kur/converter.ts';
import { D } from '#shared/money/decimal.ts';
import { formatPrice, formatTrimmed } from '../price-text.ts';
import type { AmountInput } from './amount-input.ts';
import { legText } from './leg-text.ts';

/** Crypto assets are counted in hundred millionths. */
const MOST_PLACES = 8;

interface Props {
  /**
   * Checked before the result, so a refused amount hides whatever result is passed along.
   */
  amount: AmountInput;
  /** null while the amount can't be read. */
  result: ConverterResult | null;
  fromCode: string;
  toCode: string;
  /** Lies in the dialog. */
  dialog: RefObject<HTMLElement | null>;
}

export function ConversionResult({ amount, result, fromCode, toCode, dialog }: Props) {
  if (!amount.ok) return <Frame>{amount.empty ? amount.reason : 'Sonuç için tutarı düzeltin.'}</Frame>;
  if (result?.status !== 'ok')
    return (
      <Frame>
        {result?.status === 'eksik' && <MissingChip note={result.figure.note} missing={result.missing} />}
        <p className="mt-2">{result?.reason}</p>
      </Frame>
    );
  // The typed amount is shown again as it was understood, so a misread separator is noticed.
  const question = `${formatTrimmed(D(amount.value), MOST_PLACES)} ${fromCode}`;
  const { value, figure } = result;
  // Money gets the price format; an amount of another unit keeps up to eight places with trailing
  // zeros dropped.
  const answer = `${figure.unit === 'para' ? formatPrice(value) : formatTrimmed(value, MOST_PLACES)} ${toCode}`;
  // One moment serves all legs, so their times are judged against the same day.
  const now = new Date();
  const legs = result.legs.map((leg) => legText(leg, now));
  const copy = () => {
    const text = [`${question} = ${answer}`, ...legs].join('\n');
    // The copy needs an element inside the dialog; while the ref is empty, it counts as failed and
    // the user is told to copy by hand.
    if (dialog.current && copyWithTextarea(text, dialog.current)) notifySuccess('Sonuç panoya kopyalandı.');
    else
      notifyError(new ZvError('IC_HATA', 'Sonuç panoya kopyalanamadı; sonucu seçip Ctrl+C ile kopyalayın.'));
  };
  // data-deger carries the value in full, while the visible answer is formatted. The leg texts are
  // their own React keys and so have to differ from one another.
  return (
    <Frame>
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <p>{question} =</p>
          <p
            data-testid="donusturucu-sonuc"
            data-deger={value.toFixed()}
            className="select-text break-words font-semibold text-2xl text-ink tabular-nums"
          >
            {answer}
          </p>
        </div>
        <Button variant="outline" size="sm" onClick={copy}>
          <CopyIcon />
          Kopyala
        </Button>
      </div>
      {legs.map((leg) => (
        <p key={leg} className="mt-1 text-xs">
          {leg}
        </p>
      ))}
    </Frame>
  );
}

/**
 * The same live region surrounds each outcome, so a screen reader announces a new result or reason
 * without the focus moving. The minimum height keeps the layout steady between short and long
 * contents.
 */
const Frame = ({ children }: { children: ReactNode }) => (
  <div aria-live="polite" className="min-h-24 rounded-md border bg-sunken p-4 text-muted">
    {children}
  </div>
);
