// The template compiler decides by this as soon as it is loaded, the framework when it is bundled.
// A page made of the two halves is one that nobody tests: a comment before a component's root,
// which the one keeps, costs the component its attributes in the other.
process.env.NODE_ENV = 'production'
const { default: vue } = await import('@vitejs/plugin-vue')

/** How pages are compiled: for users, for the tests of components and for labels without the program. */
export const pageCompiler = {
  define: { __VUE_OPTIONS_API__: 'false', 'process.env.NODE_ENV': '"production"' },
  // Once it knows of a server it writes other code than for a build.
  plugin: () => ({ ...vue(), configureServer: undefined }),
}
