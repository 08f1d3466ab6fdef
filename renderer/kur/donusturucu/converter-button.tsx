/*
 * Renders a small icon button that opens the converter in a dialog. The dialog's code is loaded on
 * the first click, and since the dialog is mounted only while open, each opening starts with fresh
 * component state.
 */
import { CalculatorIcon } from 'lucide-react';
import { lazy, Suspense, useState } from 'react';
import { Button } from '#kit/primitives/button.tsx';

const BUTTON_LABEL = 'Dönüştürücü: TL, döviz ve kripto çevir';

const ConverterDialog = lazy(async () => ({
  default: (await import('./converter-dialog.tsx')).DonusturucuPenceresi,
}));

export function DonusturucuDugmesi() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button
        variant="outline"
        size="icon-sm"
        aria-label={BUTTON_LABEL}
        title={BUTTON_LABEL}
        data-testid="donusturucu-ac"
        onClick={() => setOpen(true)}
      >
        <CalculatorIcon />
      </Button>
      {open && (
        <Suspense>
          <ConverterDialog open onOpenChange={setOpen} />
        </Suspense>
      )}
    </>
  );
}
