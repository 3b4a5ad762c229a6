// What patients ask, what the staff write each other, and the clinic's notes.
export function ChatsScreen() {
  return null;
}
