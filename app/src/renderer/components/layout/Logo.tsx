import mark from '../../../../assets/logo.svg'

/** The application's logo and name. */
export const Logo = () => (
  <span className="flex items-center gap-2.5 text-[0.9375rem] font-semibold tracking-tight select-none">
    <img src={mark} alt="" className="size-6" draggable={false} />
    Vudedir
  </span>
)
