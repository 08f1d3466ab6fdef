import { DownloadIcon } from 'lucide-react';
import { useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';

interface Props {
  etiket: string;
  /** Says what the program will do; it goes on only after a yes. */
  onaySorusu: string;
  /** Some download of the screen runs. */
  suruyor: boolean;
  agNedeni: string | null;
  onIndir(): void;
}

/** Downloads one text, after asking: it is the only way in which this screen reaches the network. */
export function TekIndirme({ etiket, onaySorusu, suruyor, agNedeni, onIndir }: Props) {
  const [asking, setAsking] = useState(false);
  if (!asking)
    return (
      <ActionButton
        variant="outline"
        size="sm"
        permission="import"
        module="uyum"
        data-testid="mevzuat-arastirma-indir"
        disabledReason={agNedeni}
        disabled={suruyor}
        onClick={() => setAsking(true)}
      >
        <DownloadIcon />
        {etiket}
      </ActionButton>
    );
  return (
    <fieldset
      aria-label="İndirme onayı"
      data-testid="mevzuat-arastirma-indir-onay"
      className="grid w-full gap-2 rounded-md bg-hover p-3 text-sm"
    >
      <p>{onaySorusu}</p>
      <div className="flex flex-wrap gap-2">
        <Button
          size="sm"
          data-testid="mevzuat-arastirma-indir-evet"
          disabled={suruyor}
          onClick={() => {
            setAsking(false);
            onIndir();
          }}
        >
          Evet, yalnız bunu indir
        </Button>
        <Button
          size="sm"
          variant="ghost"
          data-testid="mevzuat-arastirma-indir-vazgec"
          onClick={() => setAsking(false)}
        >
          Vazgeç
        </Button>
      </div>
    </fieldset>
  );
}
