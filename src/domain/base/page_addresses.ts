/** The two pages, relative to each other, so that they are found under any base path. */
export const PAGE_ADDRESSES = Object.freeze({ CASHIER: 'index.html', OWNER: 'owner.html' })
