// Runs in the confirmation page, which has no way to the program: the program reads `__karar` and calls `__durumYaz`.
const form = document.querySelector('form');
const [confirmed, cloudAccepted] = [form.elements.onay, form.elements.bulut];
const confirm = form.elements.sifirla;

function update() {
  const accepted = !cloudAccepted || cloudAccepted.checked;
  confirm.disabled = confirmed.value !== confirmed.dataset.metin || !accepted;
}
form.addEventListener('input', update);
form.addEventListener('submit', (event) => {
  event.preventDefault();
  if (!confirm.disabled) globalThis.__karar = { tur: 'sifirla' };
});
form.elements.vazgec.addEventListener('click', () => {
  globalThis.__karar = { tur: 'vazgec' };
});
globalThis.__durumYaz = (text) => {
  document.querySelector('[role=status]').textContent = text;
  for (const element of form.elements) element.disabled = true;
};
update();
