// React's type definitions omit this module.
declare module 'react-dom/profiling' {
  export * from 'react-dom/client'
}
