import type { RouteRecordRaw } from 'vue-router'

export default [
  { path: '/index/oauth2', name: 'oauth2', component: () => import('./views/Oauth2Page.vue') },
  { path: '/index/client', name: 'client', component: () => import('./views/ClientPage.vue') },
  { path: '/checkLogin', name: 'checkLogin', component: () => import('./views/CheckLogin.vue') },
] satisfies RouteRecordRaw[]
