import { Notice } from '#kit/form/notice.tsx';
import { Button } from '#kit/primitives/button.tsx';

/** The plain codes: they are shown this once. */
export function RecoveryCodes({ codes, onDone }: { codes: readonly string[]; onDone(): void }) {
  return (
    <div className="grid gap-4">
      <Notice tone="warning">
        Bu kurtarma kodları yalnız şimdi gösterilir. Kâğıda yazın veya güvenli bir yerde saklayın.
        Telefonunuza erişemezseniz her kod bir kez giriş için kullanılabilir.
      </Notice>
      <ol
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
      <Button autoFocus className="justify-self-start" onClick={onDone}>
        Kodları sakladım
      </Button>
    </div>
  );
}
