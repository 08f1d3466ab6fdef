import { Notice } from '../fields/notice.tsx';
import { eachText } from '../messages/each-text.ts';
import { Button } from '../primitives/button.tsx';

const SHOWN = 12;

interface Props {
  savedBy?: string | null | undefined;
  /** What the newer version holds where the user typed something else. */
  differences: readonly string[];
  onTake(): void;
}

/** Somebody saved a record while another user was typing: what was typed stays, beside what is saved now. */
export function NewerVersion({ savedBy, differences, onTake }: Props) {
  const more = differences.length - SHOWN;
  return (
    <Notice tone="warning">
      <p>
        {`Siz yazarken ${savedBy ?? 'başka bir kullanıcı'} bu girişi kaydetti. Yazdıklarınız duruyor; kaydederseniz yeni sürümün yerine geçer.`}
      </p>
      {differences.length > 0 && (
        <>
          <p>Yeni sürümde farklı olanlar:</p>
          <ul className="list-disc pl-5">
            {differences.slice(0, SHOWN).map(eachText((text, key) => <li key={key}>{text}</li>))}
            {more > 0 && <li>{`ve ${more} alan daha`}</li>}
          </ul>
        </>
      )}
      <Button variant="link" className="h-auto p-0" onClick={onTake}>
        Yazdıklarımı bırak, yeni sürümü al
      </Button>
    </Notice>
  );
}
