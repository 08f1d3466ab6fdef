import { Notice } from '#kit/fields/notice.tsx';
import type { BookType } from '#shared/companies/book-types.ts';
import { useAppContext } from '../../app/context/app-context.ts';

const WARNINGS: Readonly<Record<Exclude<BookType, 'bilanco'>, string>> = {
  isletme:
    'Bu mükellef işletme hesabı esasına göre defter tutar; bilanço ve gelir tablosu düzenlenmez. Yerine İşletme Hesabı Özeti kullanılır.',
  serbest_meslek:
    'Bu mükellef serbest meslek kazanç defteri tutar; bilanço ve gelir tablosu düzenlenmez. Yerine Serbest Meslek Kazanç Özeti kullanılır.',
  basit_usul:
    'Bu mükellef basit usulde vergilendirilir; bilanço düzenlenmez. Yerine hesap özeti (İşletme Hesabı Özeti ekranı) kullanılır.',
};

/** Said above the analyses of a company whose books have no trial balance. */
export function DefterTuruUyarisi() {
  const { company } = useAppContext();
  if (!company || company.bookType === 'bilanco') return null;
  return (
    <div data-defter-uyarisi={company.bookType}>
      <Notice tone="warning">{WARNINGS[company.bookType]}</Notice>
    </div>
  );
}
