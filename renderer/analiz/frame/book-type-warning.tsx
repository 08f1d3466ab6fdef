import { Notice } from '#kit/fields/notice.tsx';
import { bookTypeSentence } from '#shared/sirket/companies/book-types.ts';
import { useBookType } from '../../app/context/book-type.ts';

/** Said above the analyses of a company whose books have no trial balance. */
export function DefterTuruUyarisi() {
  const bookType = useBookType();
  if (!bookType || bookType === 'bilanco') return null;
  return (
    <div data-defter-uyarisi={bookType}>
      <Notice tone="warning">
        {bookTypeSentence(bookType)} Mizana dayanan analizler yalnız bilanço esasına göre defter tutan
        şirketlerde yapılır.
      </Notice>
    </div>
  );
}
