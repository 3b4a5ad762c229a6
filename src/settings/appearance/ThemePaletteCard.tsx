// Tries a colour theme on the whole app, then keeps it or goes back.
export function ThemePaletteCard() {
  return null;
}
