using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>The partner system's tank, into which the diver pumps water to sink and from which it is purged to rise.</summary>
internal sealed class PumpedTank
{
    private const int TooLight = 350;
    private const int TooHeavy = -450;

    public double BuoyancyGrams { get; private set; } = 1_450;
    public AveloPumpStatus Pump { get; private set; } = AveloPumpStatus.NONE;

    /// <param name="litres">Air breathed since the last call; it makes the diver lighter.</param>
    /// <param name="isRising">On the way up the diver lets water out again.</param>
    public void Use(double litres, bool isRising)
    {
        BuoyancyGrams += litres * 1.29;
        Pump = Pump switch
        {
            AveloPumpStatus.PUMPING when BuoyancyGrams > -120 => AveloPumpStatus.PUMPING,
            _ when BuoyancyGrams > TooLight && !isRising => AveloPumpStatus.PUMPING,
            _ when BuoyancyGrams < (isRising ? TooLight : TooHeavy) => AveloPumpStatus.PURGING,
            _ => AveloPumpStatus.NONE,
        };
        if (Pump == AveloPumpStatus.PUMPING) BuoyancyGrams -= 75;
        if (Pump == AveloPumpStatus.PURGING) BuoyancyGrams += 130;
    }
}
