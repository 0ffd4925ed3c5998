// On phones, a page covered by another one keeps its layout anyway.
export {}
