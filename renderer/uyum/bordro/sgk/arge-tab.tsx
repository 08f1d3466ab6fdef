/*
 * Explains the 05746 support and leads to the screens where its staff records and wage calculation
 * are kept. The text is fixed; only the links depend on the user. The module right is checked
 * first and, when it is missing, a notice tells how to have it opened; otherwise the links are
 * filtered by whether their path may be opened. Nothing is loaded or saved here.
 */
import { Link } from '@tanstack/react-router';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { MODULE_LABELS } from '#shared/access/modules.ts';
import { ARGE_STAFF_PATH, ARGE_WAGE_PATH } from '#shared/tesvik/personel/records.ts';
import { useCanOpen } from '../../../app/links/use-links.ts';

/**
 * `mark` is spread onto the link, which gives either link a data attribute with its own name.
 */
const SCREENS = [
  {
    path: ARGE_STAFF_PATH,
    title: 'Ar-Ge Personeli ve Zaman Kayıtları',
    about: 'rol, diploma, proje süreleri, kota ve uzaktan çalışma.',
    mark: { 'data-sgk-arge-personel': '' },
  },
  {
    path: ARGE_WAGE_PATH,
    title: 'Ücret Teşviki Hesabı',
    about: 'stopaj teşviki ve 05746 prim desteği ayrı sonuçlarla.',
    mark: { 'data-sgk-arge-hesap': '' },
  },
];

/**
 * The notice is about the module alone. When the module is open, a screen the user can't open is
 * simply left out of the list.
 */
export function ArgeTab() {
  // The hook returns a function, so the paths can be checked inside the filter callback, where a
  // hook may not be called.
  const canOpen = useCanOpen();
  const { canModule } = usePermission();
  return (
    <div data-sgk-arge-sekmesi="">
      <Card title="Ar-Ge, tasarım ve destek personeli (05746)">
        <p className="text-sm">
          05746 desteği, Ar-Ge ve tasarım merkezlerinde, destekli projelerde ve teknoloji geliştirme
          bölgelerinde çalışan Ar-Ge, tasarım ve destek personeli için işveren hissesinin yarısının Hazine
          tarafından karşılanmasıdır. Katalogdaki 05746 satırı genel uygunluk içindir; personelin rolü,
          diploması, proje süreleri ve destek personeli kotası Ar-Ge ekranlarında tutulur.
        </p>
        <Notice tone="warning">
          Prim desteği (SGK işveren hissesi) ile çalışanın gelir vergisi stopaj teşviki farklı sonuçlardır;
          birbirine eklenmez ve birbirinin yerine geçmez. 05510 genel indirimle kullanım sırası ve 31.12.2028
          süre sınırı hesap ekranında ayrıca gösterilir.
        </Notice>
        {canModule('tesvik') ? (
          SCREENS.filter(({ path }) => canOpen(path)).map(({ path, title, about, mark }) => (
            <p key={path} className="text-sm">
              <Link to={path} className="text-accent hover:underline" {...mark}>
                {title}
              </Link>{' '}
              — {about}
            </p>
          ))
        ) : (
          <Notice>
            {`Ar-Ge ekranları ${MODULE_LABELS.tesvik} modülündedir ve bu kullanıcı için kapalıdır. Açmak için Yönetim > Kullanıcılar ve Yetkiler ekranında kullanıcının modül anahtarlarından "${MODULE_LABELS.tesvik}"i açın.`}
          </Notice>
        )}
      </Card>
    </div>
  );
}
