/** Folders of the stock that people named themselves. */
export const seedFolders = () => ({})
