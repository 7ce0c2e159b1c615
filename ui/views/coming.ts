/** The page of a route whose own page is still to come. */
export const coming = (titleKey: string) => ({ component: () => import('./ComingPage.vue'), props: { titleKey } })
