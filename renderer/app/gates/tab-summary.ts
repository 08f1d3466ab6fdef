import type { TabAccess } from './tab-access.ts';

const NE_OLUYOR = {
  genel: 'Görünüm, oturum kilidi ve giriş güvenliği buradan ayarlanır.',
  hesabim: 'Kimlik bilgileriniz ve profil resminiz burada durur.',
  'iki-faktor': 'Girişte parolaya ek olarak telefonunuzdaki kodun istenip istenmeyeceği burada belirlenir.',
  raporlar: 'Marka ve rapor varsayılanları Şablon ve Marka ekranında tek yerde toplanır.',
  paylasim: 'Raporların e-posta ve WhatsApp ile nasıl gönderileceği buradan ayarlanır.',
  bildirimler: 'Hangi bildirimleri nerede göreceğinizi burada seçersiniz.',
  guncellemeler: 'Programın yeni sürümleri nasıl denetleyip kuracağı buradan ayarlanır.',
  veri: 'Veri kaynağı ayarlarına ve fabrika ayarlarına dönüşe buradan gidilir.',
  mevzuat: 'Bu bilgisayardaki mevzuat metinlerinin ve özelgelerin durumu burada görünür.',
} as const;

export type SettingsTab = keyof typeof NE_OLUYOR;

type TabTexts = Readonly<Record<SettingsTab, string>>;

const DIKKAT: TabTexts = {
  genel: 'Tema, palet ve menü tercihi yalnız size, kilit süresi bütün kullanıcılara uygulanır.',
  hesabim: 'Kurtarma e-postanız güncel değilse parolanızı unuttuğunuzda hesabınıza dönemezsiniz.',
  'iki-faktor': 'Kurtarma kodlarını telefonunuzdan ayrı bir yerde saklayın; her kod bir kez kullanılır.',
  raporlar: 'Marka değişikliği bundan sonra üretilen raporlara yansır; eski dosyalar değişmez.',
  paylasim: 'Gönderilen raporlar şirket verisi taşır; alıcı adresini göndermeden önce denetleyin.',
  bildirimler: 'Güvenlik ve bütünlük bildirimleri kapatılamaz.',
  guncellemeler: 'Güncelleme kurulurken program kapanıp yeniden açılır.',
  veri: 'Fabrika ayarlarına dönüş bütün şirketlerin verisini siler.',
  mevzuat: 'Eski metinle yapılan inceleme yanıltabilir; son denetim tarihine bakın.',
};

const BEKLIYOR: TabTexts = {
  genel: 'Tercihlerinizi gözden geçirin; bekleyen bir işlem yok.',
  hesabim: 'Eksik iletişim bilginiz varsa tamamlayın.',
  'iki-faktor': 'Doğrulama kapalıysa açmanız önerilir.',
  raporlar: 'Marka ayarı için Şablon ve Marka ekranını açın.',
  paylasim: 'E-posta ile göndermek için gönderen hesabını tanımlayın.',
  bildirimler: 'Size gerekmeyen bildirim türlerini kapatın.',
  guncellemeler: 'Otomatik denetim kapalıysa yeni sürümü elle denetleyin.',
  veri: 'Kaynak eklemek için Kaynaklar ekranını açın.',
  mevzuat: 'Güncel olmayan kaynakları yenileyin.',
};

/** What the page header says of the open settings tab. */
export function sekmeOzeti(tab: SettingsTab, { acik, neden }: TabAccess) {
  return {
    neOluyor: [NE_OLUYOR[tab]],
    dikkat: [
      acik
        ? { onem: 'bilgi' as const, metin: DIKKAT[tab] }
        : { onem: 'orta' as const, metin: neden ?? 'Bu sekme için yetkiniz yok.' },
    ],
    bekliyor: [
      acik
        ? BEKLIYOR[tab]
        : 'Sekmeyi kullanmak için programın sahibinden ya da yöneticisinden yetki isteyin.',
    ],
  };
}
