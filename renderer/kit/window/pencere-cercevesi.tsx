import { RotateCcwIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useFormOverScreen } from '../form/open-forms.ts';
import { Button } from '../primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '../primitives/dialog.tsx';
import { Stepper } from '../steps/stepper.tsx';
import { PencereContext } from './pencere-context.ts';
import { useBoyutlandirma } from './use-boyutlandirma.ts';

const WIDTHS = { sm: 440, md: 600, lg: 820, xl: 1080 } as const;

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  description?: ReactNode;
  /** The titles of a window that goes in steps. */
  steps?: readonly string[];
  current?: number;
  stepsLabel?: string;
  /** Something was typed that closing would lose; a form within reports its own. */
  dirty?: boolean;
  closeWarning?: string;
  size?: keyof typeof WIDTHS;
  testId?: string;
  /** Under it the size that the user gives the window is remembered; without it he can't. */
  boyutAnahtari?: string;
  /** The buttons of a window that isn't filled by a `PencereFormKabugu`. */
  footer?: ReactNode;
  submitLabel?: string;
  cancelLabel?: string;
  children: ReactNode;
}

/** A window over the screen in which something is written step by step or at once. */
export function PencereCercevesi({
  open,
  onOpenChange,
  title,
  description,
  steps,
  current = 0,
  stepsLabel,
  dirty = false,
  closeWarning = 'Pencere kapatılırsa girdiğiniz bilgiler kaybolur.',
  size = 'md',
  testId,
  boyutAnahtari,
  footer,
  submitLabel,
  cancelLabel,
  children,
}: Props) {
  const [formDirty, setFormDirty] = useState(false);
  const { acik, gosterilen, surukle, klavye, sifirla } = useBoyutlandirma(open, boyutAnahtari);

  const requestOpenChange = useFormOverScreen({
    open,
    onOpenChange,
    dirty: dirty || formDirty,
    unsaved: closeWarning,
    // A window may choose the company that it has just opened, and go on.
    lostBy: 'ekran',
  });
  const context = { setFormDirty, requestClose: () => requestOpenChange(false), cancelLabel, submitLabel };
  const box = gosterilen
    ? { width: gosterilen.genislik, height: gosterilen.yukseklik, maxWidth: 'none' }
    : { maxWidth: `min(${WIDTHS[size]}px, calc(100vw - 2rem))` };

  return (
    <Dialog open={open} onOpenChange={requestOpenChange}>
      <DialogContent
        data-testid={testId}
        style={box}
        className="flex flex-col gap-0 overflow-hidden p-0"
        {...(description ? {} : { 'aria-describedby': undefined })}
      >
        <DialogHeader className="shrink-0 border-b px-5 py-4 pr-14">
          <DialogTitle>{title}</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
          {steps && <Stepper steps={steps} current={current} label={stepsLabel} className="mt-2" />}
        </DialogHeader>
        <PencereContext value={context}>
          {footer === undefined ? (
            children
          ) : (
            <>
              <div
                data-pencere-govde
                className="min-h-0 flex-1 scroll-pb-18 overflow-y-auto p-5 [--sticky-edge:-1.25rem]"
              >
                {children}
              </div>
              <footer
                data-pencere-alt
                className="flex shrink-0 items-center justify-end gap-3 border-t px-5 py-3"
              >
                {footer}
              </footer>
            </>
          )}
        </PencereContext>
        {gosterilen && (
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label="Pencereyi ilk boyutuna getir"
            title="Pencereyi ilk boyutuna getir"
            className="absolute top-3 right-11 text-muted"
            onClick={sifirla}
          >
            <RotateCcwIcon />
          </Button>
        )}
        {acik && (
          <button
            type="button"
            aria-label="Pencereyi boyutlandır: ok tuşlarıyla ya da sürükleyerek"
            title="Pencereyi boyutlandır"
            className="absolute right-0 bottom-0 size-4 cursor-nwse-resize touch-none rounded-br-lg border-field-border border-r-2 border-b-2"
            onPointerDown={surukle}
            onKeyDown={klavye}
          />
        )}
      </DialogContent>
    </Dialog>
  );
}
