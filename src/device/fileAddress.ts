/** The address by which a picture in one of our files can be shown. */
export const useFileAddress = (uri: string): string => uri
