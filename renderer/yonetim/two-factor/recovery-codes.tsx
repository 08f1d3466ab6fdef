/*
 * Shows a numbered list of recovery codes and keeps an open-form warning up until the parent takes
 * the list away through onDone.
 */
import { Notice } from '#kit/form/notice.tsx';
import { useOpenForm } from '#kit/form/open-forms.ts';
import { Button } from '#kit/primitives/button.tsx';

/**
 * Kept outside the component so that React sees the same ref on each render and calls it on
 * mounting and unmounting only. A function made inside would pull the focus back to the list at
 * every render.
 */
const giveFocus = (list: HTMLElement | null) => list?.focus();

/** The plain codes: they are shown this once. */
export function RecoveryCodes({ codes, onDone }: { codes: readonly string[]; onDone(): void }) {
  useOpenForm(true, {
    unsaved: 'Kurtarma kodlarınız yalnız şimdi gösterilir. Saklamadan ayrılırsanız yeniden göremezsiniz.',
    lostBy: 'ekran',
    withinScreen: true,
  });
  // The list fills column by column, so the rows must be counted: 10 codes give 5 rows, with 1 to
  // 5 on the left, and 9 codes also give 5, the right column one short.
  return (
    <div className="grid gap-4">
      <Notice tone="warning">
        Bu kurtarma kodları yalnız şimdi gösterilir. Kâğıda yazın veya güvenli bir yerde saklayın.
        Telefonunuza erişemezseniz her kod bir kez giriş için kullanılabilir.
      </Notice>
      <ol
        // Not the button: a second Enter on the form before would put the codes away unread.
        ref={giveFocus}
        tabIndex={-1}
        className="grid grid-flow-col grid-cols-2 gap-x-6 gap-y-1 rounded-md border bg-sunken p-4 text-center font-mono text-lg"
        style={{ gridTemplateRows: `repeat(${Math.ceil(codes.length / 2)}, auto)` }}
      >
        {codes.map((code, index) => (
          <li key={code}>
            <span className="mr-3 text-muted text-sm">{index + 1}.</span>
            {code}
          </li>
        ))}
      </ol>
      <Button className="justify-self-start" onClick={onDone}>
        Kodları sakladım
      </Button>
    </div>
  );
}
