/*
 * Turns a dive plan into the records that frame a dive log. Header and Footer each set what is
 * particular to the start or the end, then pass through Fill, so that both carry the same
 * settings. Fill adds the loop and the transmitters where the plan has them and lets the plan's
 * own Settings have the last word. Final needs no plan, as it holds just the identity of the
 * computer.
 */
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>What a dive computer records about itself and the plan it was set to, at the start of a dive and at its end.</summary>
internal static class ComputerRecord
{
    private const double PsiPerBar = 14.5038;
    /// <summary>
    /// The cast cuts off the fraction: 232 bar become 3364 psi, and the reserve of 50 bar becomes
    /// 725.
    /// </summary>
    private const int RatedPsi = (int)(232 * PsiPerBar);
    private const int ReservePsi = (int)(50 * PsiPerBar);

    /// <summary>
    /// The timestamp is the computer's own clock counted as seconds since 1970, with the offset
    /// from UTC beside it and not worked in. Without a dive before, the time at the surface is two
    /// days.
    /// </summary>
    public static DiveLogHeader Header(DivePlan plan) => Fill(plan, new DiveLogHeader
    {
        Timestamp = plan.StartSeconds,
        TimeZoneOffsetInMinutes = plan.HoursFromUtc * 60,
        SurfaceTime = plan.Before?.Minutes ?? 2_880,
        ComputerSerialNumber = plan.Computer.Serial,
        ProductVersion = plan.Computer.Product,
        FirmwareVersion = (uint)plan.Computer.Firmware,
        DiveAutoIncValue = plan.Number,
        DepthUnitSystem = plan.DepthUnits,
    });

    public static DiveLogFooter Footer(DivePlan plan, int diveSeconds) => Fill(plan, new DiveLogFooter
    {
        Timestamp = plan.StartSeconds + (uint)diveSeconds,
        DiveTimeInSeconds = diveSeconds,
    });

    public static FinalLog Final(DiveComputer computer) => new()
    {
        ComputerSerialNum = computer.Serial,
        SoftwareVersion = computer.Firmware,
        LogVersion = computer.LogVersion,
        Product = computer.Product,
        ModelNumberAscii = computer.ModelNumber,
    };

    private static T Fill<T>(DivePlan plan, T state)
        where T : RecordedState
    {
        state.DiveNumber = plan.Number;
        state.LogVersion = plan.Computer.LogVersion;
        state.Oem = plan.Computer.Oem;
        state.Mode = plan.Mode;
        state.TempUnitSystem = plan.IsImperial ? DiveLogHeader.TEMP_UNITS_FAHRENHEIT : DiveLogHeader.TEMP_UNITS_CELSIUS;
        (state.SurfacePressure, state.Salinity) = (plan.Water.SurfacePressure, plan.Water.Density);
        (state.GradientFactorLow, state.GradientFactorHigh) = plan.GradientFactors;
        state.LastStopDepth = plan.StopInOwnUnit(plan.LastStop);
        state.EndDiveDelay = 60;
        (state.InternalBatteryVoltage, state.InternalBatteryVoltage_d100) = (3.9f, 3.94f);
        (state.BatteryGuageAvailable, state.BatteryPercentage, state.BatteryType) = (true, 86, 5);
        (state.OcMinimumPPO2, state.OcMaximumPPO2, state.OcDecoPPO2) = (0.18, 1.4, 1.61);
        (state.CcMinimumPPO2, state.CcMaximumPPO2) = (0.4, 1.6);

        // Cylinders with the same gas share one slot, in the order of the plan. The five empty
        // entries come after Distinct, which would otherwise merge them into one, and make sure
        // that index 3 exists. Two cylinders of air and one of nitrox give air, nitrox, empty,
        // empty; a fifth gas is left out.
        var gases = plan.Cylinders.Select(cylinder => cylinder.Gas).Distinct().Concat(new GasMix[5]).ToArray();
        (state.OcGas0O2Percent, state.OcGas0HePercent) = (gases[0].O2Percent, gases[0].HePercent);
        (state.OcGas1O2Percent, state.OcGas1HePercent) = (gases[1].O2Percent, gases[1].HePercent);
        (state.OcGas2O2Percent, state.OcGas2HePercent) = (gases[2].O2Percent, gases[2].HePercent);
        (state.OcGas3O2Percent, state.OcGas3HePercent) = (gases[3].O2Percent, gases[3].HePercent);

        if (plan.Rebreather is { } rebreather) SetLoop(state, rebreather);
        SetTransmitters(state, [.. plan.Transmitters]);
        // Comes last so that a plan can override whatever was set above. It runs once for the
        // header and once for the footer.
        plan.Settings(state);
        return state;
    }

    private static void SetLoop(RecordedState state, Rebreather rebreather)
    {
        (state.CcGas0O2Percent, state.CcGas0HePercent) = (rebreather.Diluent.O2Percent, rebreather.Diluent.HePercent);
        (state.LowPPO2Setpoint, state.HighPPO2Setpoint) = (rebreather.LowSetPoint, rebreather.HighSetPoint);
        state.O2Sensor1Status = state.O2Sensor2Status = state.O2Sensor3Status = true;
        // The calibration values below are a hundred times the millivolts per bar in
        // BreathingLoop, 52.3, 49.1 and 54.8, so the two have to be changed together.
        state.Sensor1Calibrated = state.Sensor2Calibrated = state.Sensor3Calibrated = true;
        (state.Sensor1CalibrationValue, state.Sensor2CalibrationValue, state.Sensor3CalibrationValue) = (5_230, 4_910, 5_480);
        state.ExtendedDiveSampleIndicator = 1;
    }

    /// <summary>
    /// The blocks build on each other, and their order counts: each of the first three replaces
    /// AI_Mode, so one transmitter leaves T1, two leave T1_AND_T2, and three or four leave
    /// MODE_AI_ENABLED. The index counts cylinders with a transmitter, not all that the diver takes
    /// along, and a fifth is ignored.
    /// </summary>
    private static void SetTransmitters(RecordedState state, Cylinder[] cylinders)
    {
        if (cylinders.Length > 0)
        {
            var first = cylinders[0];
            (state.AI_Mode, state.GTR_Mode) = (DiveLogHeader.AI_MODE_T1, DiveLogHeader.GTR_TANK_1);
            (state.AI_T1_On, state.AI_T1_SerialNumber, state.AI_T1_Name) = (true, first.Transmitter, first.Name);
            (state.AI_T1_TankSize, state.AI_T1_MaxPressure, state.AI_T1_ReservePressure) = ((int)first.Litres, RatedPsi, ReservePsi);
        }

        if (cylinders.Length > 1)
        {
            var second = cylinders[1];
            state.AI_Mode = DiveLogHeader.AI_MODE_T1_AND_T2;
            (state.AI_T2_On, state.AI_T2_SerialNumber, state.AI_T2_Name) = (true, second.Transmitter, second.Name);
            (state.AI_T2_TankSize, state.AI_T2_MaxPressure, state.AI_T2_ReservePressure) = ((int)second.Litres, RatedPsi, ReservePsi);
        }

        if (cylinders.Length > 2)
        {
            // The readings of two more transmitters need a record of their own beside each sample.
            (state.AI_Mode, state.ExtendedDiveSampleIndicator) = (DiveLogHeader.MODE_AI_ENABLED, 1);
            (state.AI_T3_On, state.AI_T3_SerialNumber, state.AI_T3_Name) = (true, cylinders[2].Transmitter, cylinders[2].Name);
            (state.AI_T3_MaxPressure, state.AI_T3_ReservePressure) = (RatedPsi, ReservePsi);
        }

        if (cylinders.Length > 3)
        {
            (state.AI_T4_On, state.AI_T4_SerialNumber, state.AI_T4_Name) = (true, cylinders[3].Transmitter, cylinders[3].Name);
            (state.AI_T4_MaxPressure, state.AI_T4_ReservePressure) = (RatedPsi, ReservePsi);
        }
    }
}
