// On a phone, a page beneath another one keeps its layout by itself.
export {}
