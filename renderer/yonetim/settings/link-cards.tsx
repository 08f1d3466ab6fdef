/*
 * Draws cards that hold no settings themselves and only lead to the screens where those settings
 * are changed. Both cards use one button helper, which checks the read permission of the target's
 * module before it offers a link.
 */
import { Link } from '@tanstack/react-router';
import type { ComponentProps } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { ModuleId } from '#shared/access/modules.ts';
import { AyarlarKart } from './settings-card.tsx';

type Props = Pick<ComponentProps<typeof Button>, 'variant'> & {
  /**
   * Path and module are given separately and nothing here ties them together, so a changed path
   * needs its module checked too.
   */
  to: string;
  module: ModuleId;
  children: string;
};

/** Leads to the screen that holds the setting; one that the user may not read says why. */
function OpenScreenButton({ to, module, variant, children }: Props) {
  // A reason means that reading is denied. The button drawn then has neither link nor click
  // handler, and the permission and module let it explain itself.
  if (usePermission().reasonFor('read', module))
    return (
      <ActionButton permission="read" module={module} variant={variant}>
        {children}
      </ActionButton>
    );
  // With asChild the link itself takes the button's look, so no link is nested inside a button.
  return (
    <Button asChild variant={variant}>
      <Link to={to}>{children}</Link>
    </Button>
  );
}

export function ReportsLinkCard() {
  return (
    <AyarlarKart
      title="Marka ve raporlar"
      description="Marka ve rapor ayarları Raporlar > Şablon ve Marka ekranındadır."
      helpTopic="yonetim-ayarlar--marka-ve-raporlar"
      note="Marka adı, rengi, logosu ve alt bilgisi ile rapor biçimi, dosya adı deseni, kayıt klasörü, Excel formül ayarı ve Örnek PDF üret düğmesi tek ekranda toplandı."
    >
      <div>
        <OpenScreenButton to="/rapor/sablon" module="rapor">
          Şablon ve Marka’yı aç
        </OpenScreenButton>
      </div>
    </AyarlarKart>
  );
}

/**
 * Both targets are checked against the same module, although their paths begin differently, so a
 * user sees either two links or two explained buttons.
 */
export function VeriAyarlariKarti() {
  return (
    <AyarlarKart
      title="Veri kaynağı ayarları"
      description="Program bağlantısı, program klasörü, yedek dosyası, yerel veri tabanı ve salt okunur okuyucu kullanıcı ayarları Veri > Kaynaklar ekranında ve Kaynak ekle sihirbazındadır."
      helpTopic="yonetim-ayarlar"
      note="Ayarlar tek yerde durur; bu sekme yalnız bağlantı verir ve ikinci bir kopya tutmaz."
    >
      <div className="flex flex-wrap gap-2">
        <OpenScreenButton to="/veri/kaynaklar" module="analiz">
          Kaynaklar ekranını aç
        </OpenScreenButton>
        <OpenScreenButton to="/analiz/kurulum-sihirbazi" module="analiz" variant="outline">
          Kaynak ekle sihirbazını aç
        </OpenScreenButton>
      </div>
    </AyarlarKart>
  );
}
